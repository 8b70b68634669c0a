#pragma once

#include <QString>

// Newer releases of Qt count the spaces at a line's end in 16 bits, and never get past more of them. Here one that
// belongs to its line comes between, at fixed places of the whole text, in which this part begins at `position`.
inline void breakEndlessSpaces(QString &text, qsizetype position = 0)
{
    constexpr qsizetype most = 30'000;
    for (qsizetype i = most - position % most; i < text.size(); i += most) {
        if (text[i].isSpace() && text[i] != u'\n' && text[i - 1].isSpace())
            text[i] = QChar::Nbsp;
    }
}
