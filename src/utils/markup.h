#pragma once

#include <QList>
#include <QString>

// Message texts carry their formatting in the text itself: **bold**, __italic__, ~~struck out~~, ||spoiler||, `code`
// and blocks of code between lines of three backticks. Some pairs of signs only look like that: 2**8 - 3**2, __init__.py.

// A stretch of text in one style.
struct MarkupRun
{
    QString text;
    bool bold = false;
    bool italic = false;
    bool strike = false;
    bool code = false;
    bool spoiler = false;

    bool operator==(const MarkupRun &) const = default;
};

// A paragraph of runs, or a block of code.
struct MarkupBlock
{
    bool isCode = false;
    QList<MarkupRun> runs;
    QString code;
    QString language;                       // "" when the block names none

    bool operator==(const MarkupBlock &) const = default;
};

QList<MarkupBlock> parseMarkup(const QString &text);
bool hasMarkup(const QString &text);
bool hasCodeBlock(const QString &text);
QString stripMarkup(const QString &text);   // the plain text, in one line when there was markup
// Whether two equal markers belong to the text: by the characters beside each, and by what follows the second.
bool areSigns(std::pair<QChar, QChar> aroundFirst, std::pair<QChar, QChar> aroundSecond, QStringView afterwards);
