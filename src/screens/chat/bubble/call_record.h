#pragma once

#include "models/message.h"

#include <QtQml/qqmlregistration.h>

// A call as a line between a chat's messages.
struct CallRecord
{
    Q_GADGET
    QML_VALUE_TYPE(callRecord)
    Q_PROPERTY(QString text MEMBER text CONSTANT)
    Q_PROPERTY(bool isVideo MEMBER isVideo CONSTANT)
    Q_PROPERTY(int outcome MEMBER outcome CONSTANT)         // as in Outcome

public:
    enum Outcome { Completed, Missed, Declined, Unanswered };

    QString text;
    bool isVideo = false;
    int outcome = Completed;

    static bool isIn(const Message &message);
    static CallRecord of(const Message &message, std::optional<qint64> myUserId);

    bool operator==(const CallRecord &) const = default;
};
