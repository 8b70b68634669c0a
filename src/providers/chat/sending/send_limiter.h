#pragma once

#include "utils/timer.h"

#include <QList>
#include <QObject>

#include <optional>

// Keeps the program from flooding a service: ten sends in half a minute, then none for five minutes. One for all chats
// and accounts.
class SendLimiter : public QObject
{
    Q_OBJECT
    Q_PROPERTY(bool isBlocked READ isBlocked NOTIFY changed)
    Q_PROPERTY(int secondsLeft READ secondsLeft NOTIFY changed)

public:
    using QObject::QObject;

    bool takeSend();                        // counts one; false when it must not go out
    bool isBlocked() const;
    int secondsLeft() const;                // of the block

signals:
    void changed();                         // also every second of a block
    void refused();

private:
    QList<milliseconds> m_sends;            // those accepted lately, on the clock's elapsed time
    std::optional<milliseconds> m_blockedUntil;
    Timer m_countdown;
};
