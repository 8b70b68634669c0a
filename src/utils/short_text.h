#pragma once

#include <QString>

// Its beginning, with an ellipsis where something was left out.
inline QString shortened(const QString &text, qsizetype longest)
{
    if (text.size() <= longest)
        return text;
    return text.left(text[longest - 1].isHighSurrogate() ? longest - 1 : longest) + u'…';
}
