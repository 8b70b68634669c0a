#pragma once

#include "markup.h"

#include <array>

// Writes styled text as a message text with markup, the way parseMarkup() reads it back. White space between two
// pieces becomes one blank, or the line breaks that it holds.
class MarkupWriter
{
public:
    void add(const MarkupRun &run);
    void addCodeBlock(const QString &code);
    void lineBreaks(int atLeast);                       // between what is there and what follows

    bool hasMarkup() const { return m_hasMarkup; }
    QString finish();                                   // without white space at either end

private:
    void switchTo(const MarkupRun &style, const QString &words = {});       // which follow in it
    void closeStyle(int marker, const QString &next);
    void append(const QString &text);

    QString m_text;
    QString m_space;                                    // white space that waits for the text after it
    MarkupRun m_style;                                  // the styles that are switched on
    std::array<qsizetype, 4> m_openings{};              // where the marker of each stands
    bool m_hasMarkup = false;
};
