#pragma once

#include <QString>

#include <algorithm>

// Qt counts the spaces at a line's end in 16 bits, and newer releases never get past more of them. Here one that
// belongs to its line comes between, at fixed places of the whole text, in which this part begins at `position`.
inline void breakEndlessSpaces(QString &text, qsizetype position = 0)
{
    constexpr qsizetype most = 30'000, enough = 1'000;      // so many before it are no text that anybody wrote
    const auto isSpace = [](QChar c) { return c.isSpace(); };
    for (qsizetype i = position == 0 ? most : (most - position % most) % most; i < text.size(); i += most) {
        const QStringView before = QStringView(text).first(i).last(std::min(i, enough));
        if (isSpace(text.at(i)) && text.at(i) != u'\n' && std::all_of(before.begin(), before.end(), isSpace))
            text[i] = QChar::Nbsp;
    }
}
