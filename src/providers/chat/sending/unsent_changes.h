#pragma once

#include "repositories/unsent_changes_repository.h"

struct ChatParts;

// Keeps what was done to unsent messages for the next run. A failure is logged: this run knows it anyway.
namespace unsent_changes {

QCoro::Task<> keep(ChatParts &parts, UnsentChange change);
QCoro::Task<> forget(ChatParts &parts, qint64 temporaryId);
QCoro::Task<QList<UnsentChange>> recall(ChatParts &parts);

} // namespace unsent_changes
