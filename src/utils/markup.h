#pragma once

#include <QList>
#include <QString>

// Message texts carry their formatting in the text itself: **bold**, __italic__, ~~struck out~~, ||spoiler||, `code`
// and blocks of code between lines of three backticks.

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
