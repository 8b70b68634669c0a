#pragma once

#include "markup.h"
#include "models/custom_emoji.h"

#include <QMetaType>

// A stretch of a shown text in one style. Ordinary emoji in it are drawn as pictures wherever they stand.
struct TextRun : MarkupRun
{
    enum Mark { Unmarked, Found, CurrentlyFound, StandingOut, Sender }; // by a search; the last two in their letters

    QString link;                                       // what a click opens; null = nothing
    Mark mark = Unmarked;
    std::optional<EmojiStatus> customEmoji;             // drawn in place of the text
    QString rest;                                       // what the text's last run stands for: it isn't laid out, but copied
    bool goesOn = false;                                // the next text continues the last run's line
    int pictureSize = 0;                                // of emoji here; 0 = as the font asks
    int pictureGap = 0;                                 // after each of these

    bool operator==(const TextRun &) const = default;
};
using TextRuns = QList<TextRun>;

inline TextRuns plainRuns(const QString &text)
{
    return {TextRun{{.text = text}}};
}

Q_DECLARE_METATYPE(TextRuns)
