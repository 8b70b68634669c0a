#pragma once

#include <QString>

// Texts counted and cut by what a reader takes for one character: a family emoji or an accented letter is one.
namespace graphemes {

bool isInvisible(QChar character);              // marks for the direction of writing, joiners, blanks, letters made to be empty
int count(const QString &text);
QString first(const QString &text, int number = 1);
// Where the character begins that reaches over this place; the place itself when it lies between two.
qsizetype startAt(const QString &text, qsizetype place);
// The text itself, or, when it has more than `longest` characters, its first `kept` (default: `longest`) and `tail`.
QString shortened(const QString &text, int longest, int kept = -1, const QString &tail = QStringLiteral("…"));
// What an avatar without a picture shows: the first character that can be seen, as a capital; "?" without one.
QString initial(const QString &name);

// Nothing but emoji; white space counts only at the start and after an emoji's variation selector.
bool isOnlyEmoji(const QString &text);
int emojiCount(const QString &text);            // by code points: a joined emoji counts each of its parts

} // namespace graphemes
