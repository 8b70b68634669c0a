#pragma once

#include "repositories/outbox_repository.h"

class ApiService;

// Changes that had to wait: the user meant them for what was there then. What has come since must not be undone by them.
namespace late_changes {

// Why the change isn't made any more; null = it is. Throws when the service can't tell.
QCoro::Task<QString> objection(DbOutboxData row, ApiService &api, OutboxRepository &outbox);

} // namespace late_changes
