#pragma once

#include "models/message.h"
#include "utils/text_run.h"

#include <QQmlEngine>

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
    Q_GADGET
    QML_VALUE_TYPE(textBlock)
    Q_PROPERTY(TextRuns runs MEMBER runs CONSTANT)
    Q_PROPERTY(bool isCode MEMBER isCode CONSTANT)
    Q_PROPERTY(QString code MEMBER code CONSTANT)
    Q_PROPERTY(QString language MEMBER language CONSTANT)

public:
    TextRuns runs;
    bool isCode = false;
    QString code;
    QString language;                       // "" when the block names none

    bool operator==(const TextBlock &) const = default;
};

// How the text of a message is shown, or one part of a very long one.
struct MessageText
{
    Q_GADGET
    QML_VALUE_TYPE(messageText)
    Q_PROPERTY(TextRuns runs READ runs CONSTANT)
    Q_PROPERTY(QVariantList blocks READ blockList CONSTANT)
    Q_PROPERTY(bool hasCode READ hasCode CONSTANT)
    Q_PROPERTY(int fontSize MEMBER fontSize CONSTANT)
    Q_PROPERTY(QString loneEmoji MEMBER loneEmoji CONSTANT)

public:
    QList<TextBlock> blocks;                // one paragraph, unless there is code
    int fontSize = 17;
    QString loneEmoji;                      // the whole message, large, and no custom one

    TextRuns runs() const { return blocks.value(0).runs; }
    QVariantList blockList() const;
    bool hasCode() const;
    bool goesOn() const;                    // an ellipsis stands for what follows

    bool operator==(const MessageText &) const = default;
};

// `text` is the message's own, or what is left of it to be shown. Of a very long one come the first `parts`: all of it would
// take more memory than everything else.
QList<MessageText> messageText(const Message &message, const QString &text, const TextSearch &search = {}, int parts = 1);
// Alone and without a bubble: large emoji. Empty when the text is no such one.
MessageText jumboText(const Message &message);
