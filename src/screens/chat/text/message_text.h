#pragma once

#include "models/message.h"
#include "utils/text_run.h"

// What a chat's search asks of a message's text.
struct TextSearch
{
    QString query;                          // empty = no search
    bool isCurrentHit = false;              // this message is the one that the search stands on

    bool operator==(const TextSearch &) const = default;
};

// A paragraph, or a block of code.
struct TextBlock
{
    TextRuns runs;
    bool isCode = false;
    QString code;
    QString language;                       // "" when the block names none

    bool operator==(const TextBlock &) const = default;
};

// How the text of a message is shown.
struct MessageText
{
    QList<TextBlock> blocks;                // more than one only where there is code
    int fontSize = 17;
    bool isPictures = false;                // nothing but large emoji: no line of text that the time could join

    bool operator==(const MessageText &) const = default;
};

// `text` is the message's own, or what is left of it to be shown.
MessageText messageText(const Message &message, const QString &text, const TextSearch &search = {});
// Alone and without a bubble: large emoji. Empty when the text is no such one.
MessageText jumboText(const Message &message);
