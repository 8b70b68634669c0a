#pragma once

#include "attachment.h"
#include "texts/interface_text.h"

// What an attachment is called, and the icon that stands for it: one table for all kinds.
namespace attachment_sign {

QString name(const Attachment &attachment, Language language);
QString icon(const Attachment &attachment);

// Of a message that came without the attachment, by its type; empty for types that need none.
QString nameOfType(const QString &type, Language language);
QString iconOfType(const QString &type);

}
