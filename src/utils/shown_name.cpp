#include "shown_name.h"

#include "graphemes.h"
#include "short_text.h"

#include <algorithm>

bool disguises(QChar character)
{
    const char16_t code = character.unicode();
    return character.category() == QChar::Other_Control || (code >= 0x2028 && code <= 0x202E) || (code >= 0x2066 && code <= 0x2069);
}

QString shownName(const QString &name)
{
    constexpr qsizetype longest = 200;
    QString shown = name.simplified();                      // first: it takes the end of a line for a space
    shown = shortened(shown.removeIf(disguises).simplified(), longest);
    return std::all_of(shown.begin(), shown.end(), graphemes::isInvisible) ? QString() : shown;
}
