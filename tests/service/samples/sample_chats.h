#pragma once

#include "service/domains/messages.h"

namespace standin {

// Writes what people said earlier, each message a little later than the one before. Say at the end when that was.
class History
{
public:
    History(World &world, Id chat);

    Id say(Id user, const QString &text, Id replyTo = 0);
    Id talk(const QList<Id> &users, int count);             // small talk; answers the last message
    Id send(Id user, Draft draft);                          // chat and time are filled in
    Id show(Id user, int picture, const QString &text = {}, const QString &album = {});
    void call(Id caller, const QString &type, const QString &status, int seconds = 0);
    void react(Id message, Id user, const QString &emoji);
    void wait(int minutes) { m_now = m_now.addSecs(minutes * 60); }
    void readBy(const QList<Id> &users, int exceptLast = 0);        // all messages but the newest ones
    void endedAgo(int minutes);                             // the last message; the others move along

private:
    World &m_world;
    Id m_chat;
    QDateTime m_now;
    int m_count = 0;
};

}
