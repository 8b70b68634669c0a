#pragma once

#include "models/message.h"

#include <QtQml/qqmlregistration.h>

// The story that a message answers.
struct AnsweredStory
{
    Q_GADGET
    QML_VALUE_TYPE(answeredStory)
    Q_PROPERTY(qint64 storyId MEMBER storyId CONSTANT)
    Q_PROPERTY(qint64 authorId MEMBER authorId CONSTANT)
    Q_PROPERTY(QString label MEMBER label CONSTANT)

public:
    qint64 storyId = 0;                     // 0 = the message doesn't say, like the next
    qint64 authorId = 0;
    QString label;

    static std::optional<AnsweredStory> of(const Message &message);

    bool operator==(const AnsweredStory &) const = default;
};
