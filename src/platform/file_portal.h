#pragma once

#include "file_dialogs.h"

#include <QPointer>

// Asks with the desktop's own dialog, through its portal. Answers none when the desktop has no portal for files.
QCoro::Task<std::optional<QStringList>> askFilePortal(FileQuestion question, QPointer<FileDialogs> dialogs);
