#pragma once

#include "service/world/world.h"

namespace standin {

struct Draft
{
    Id chat = 0;
    Cause cause;
    QString text;
    QString type = "text";
    Id replyTo = 0;
    QJsonObject meta;
    QString stickerPath;
    QJsonArray attachments;
    QJsonObject honeycomb;
    QJsonObject forwardedFrom;
    QString mediaGroupId;
    qint64 storage = 0;                 // bytes that it takes
    QDateTime at;                       // none = now
};

// Writing, changing and deleting messages: for both generations of the interface, and for the service itself.
class Messages
{
public:
    explicit Messages(World &world);

    Draft draftOf(const Call &call);    // what a person asks to write; refuses what no message may be
    // A key that has written already gives the first event again; the message is in its payload.
    const Event &write(const Draft &draft);
    void checkMayWrite(const Chat &chat, Id user) const;
    // What happened in a group: "member_added", "message_pinned", ...
    void tell(Chat &chat, Id user, const QString &action, const QString &target = {});
    const Event &add(Chat &chat, Message message, const Cause &cause);      // without asking whether they may
    const Event &edit(Id message, const QString &text, const QJsonValue &customEmoji, const Cause &cause);
    std::function<void(const Message &)> onAdded;
    const Event &remove(Id message, bool forAll, const Cause &cause);

private:
    QJsonArray page(const Call &call) const;
    Answer forward(const Call &call);

    World &m_world;
};

}
