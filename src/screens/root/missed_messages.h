#pragma once

#include "providers/chat/chat_provider.h"

#include <QHash>

// Finds what came while the line was away, or before a chat's channel was joined anew: no event repeats it. Of each chat
// the latest message counts, if it is news.
class MissedMessages : public QObject
{
    Q_OBJECT

public:
    explicit MissedMessages(ChatProvider &chats);

signals:
    void found(const Message &message);

private:
    struct Known                                    // of a chat
    {
        qint64 newest = 0;                          // message that was listed, or told since
        int unread = 0;
    };

    void noteLoss();
    void noteWhatIsListed();
    void catchUp();
    void lookBehindNotices();
    bool isSettled(const Chat &chat, const Known &known);       // tells of its message, if there is one

    ChatProvider &m_chats;
    enum { Unknown, Heard, Lost } m_line = Unknown;
    QHash<qint64, Known> m_known;
    QHash<qint64, Known> m_behindNotices;           // chats with more unread messages, which their rows don't show yet
    bool m_hasSounded = false;                      // once for all of them
};
