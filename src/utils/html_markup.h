#pragma once

#include <QString>

// Turns HTML from the clipboard into a message text with markup. Null when it carries no formatting that such a text
// can show: the clipboard's plain text serves better then.
QString htmlToMarkup(const QString &html);
