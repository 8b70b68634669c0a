#pragma once

#include "models/attachment.h"

// Files that are copied to where the user keeps their own. Slow: not for the program's thread.
namespace kept_files {

// Under which name an attachment is offered for saving: its own, or one made from the time.
QString nameFor(const Attachment &file, const QDateTime &now);
// "ogg" of "audio/ogg; codecs=opus".
QString subtype(const QString &mimeType, const QString &otherwise);

// Whole or not at all; what lay there is replaced. Throws DiskError.
void copy(const QString &source, const QString &target);

// The same under a name that is still free in the folder, as in "report (2).pdf". Answers the new path.
QString copyInto(const QString &folder, const QString &name, const QString &source, int firstNumber = 2);
QString freePath(const QString &folder, const QString &name, int firstNumber = 2);

} // namespace kept_files
