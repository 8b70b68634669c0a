/*
 * Writes a chat's past with a clock of its own, which begins sixty days back and moves on with
 * each message, call or wait. Messages pass through the normal writing with that time set, while
 * reactions and read marks go straight into the stored chat. Once everything is written,
 * endedAgo() moves the whole past so that it ends when wanted.
 */
#include "sample_chats.h"

#include "picture.h"
#include "sample_talk.h"
#include "service/domains/calls.h"
#include "service/domains/files.h"
#include "service/domains/uploads.h"

namespace standin {

History::History(World &world, Id chat)
    : m_world(world), m_chat(chat), m_now(QDateTime::currentDateTimeUtc().addDays(-60))
{
    Chat &begun = world.chat(chat);
    begun.createdAt = m_now;
    for (auto &[id, message] : begun.messages)
        message.createdAt = m_now;
}

// Call this last: m_now itself stays behind, so later messages would carry times from before the
// shift.
void History::endedAgo(int minutes)
{
    const qint64 shift = m_now.secsTo(QDateTime::currentDateTimeUtc().addSecs(-minutes * 60));
    Chat &chat = m_world.chat(m_chat);
    chat.createdAt = chat.createdAt.addSecs(shift);
    for (auto &[id, message] : chat.messages) {
        message.createdAt = message.createdAt.addSecs(shift);
        for (QDateTime &time : message.reads)
            time = time.addSecs(shift);
    }
}

Id History::send(Id user, Draft draft)
{
    // Gaps run from 20 to 259 seconds and look uneven without chance: the first is 20, the second
    // 57, the third 94.
    m_now = m_now.addSecs(20 + (m_count * 37) % 240);
    ++m_count;
    draft.chat = m_chat;
    draft.cause = {user};
    draft.at = m_now;
    return m_world.messages->write(draft).payload["message_id"].toInteger();
}

Id History::say(Id user, const QString &text, Id replyTo)
{
    Draft draft;
    draft.text = text;
    draft.replyTo = replyTo;
    return send(user, draft);
}

// `users` must not be empty. Returns the last message's id, or 0 if the count is 0.
Id History::talk(const QList<Id> &users, int count)
{
    Id last = 0, earlier = 0;
    for (int i = 0; i < count; ++i) {
        // The chat's id shifts the start, so that chats don't all tell the same.
        const int number = m_count + int(m_chat * 7);
        const Id next = say(users[(number * 5 / 3) % users.size()], smallTalk(number), i % 17 == 16 ? earlier : 0);
        if (i % 13 == 12)
            react(next, users[number % users.size()], QStringList{"👍", "😂", "❤️", "🔥"}[number % 4]);
        if (i % 40 == 39)
            wait(60 * 9);
        // Here `earlier` becomes the message before the last, so every seventeenth message replies
        // to the one two before it.
        earlier = std::exchange(last, next);
    }
    return last;
}

void History::call(Id caller, const QString &type, const QString &status, int seconds)
{
    // The clock passes over the call's length first, so the trace is dated at its end.
    m_now = m_now.addSecs(60 + seconds);
    Message message = Calls::trace(caller, type, status, seconds);
    message.createdAt = m_now;
    m_world.messages->add(m_world.chat(m_chat), message, {caller});
}

Id History::show(Id user, int number, const QString &text, const QString &album)
{
    const bool isHigh = number % 3 == 0;
    const int width = isHigh ? 480 : 720, height = isHigh ? 640 : 480;
    const QString name = QString("IMG_%1.png").arg(2000 + number);
    const File &file = m_world.files->add({name, "image/png", picture(number, width, height)});
    const File &small = m_world.files->add({name, "image/png", picture(number, width / 4, height / 4)});
    QJsonObject attached = m_world.uploads->attachment(file, "image");
    attached["thumbnail"] = small.path;
    // The preview is itself a tiny PNG, 18 by 12 or 12 by 16 pixels, in Base64.
    attached["blur_hash"] = QString::fromLatin1(picture(number, width / 40, height / 40).toBase64());
    Draft draft;
    draft.text = text;
    draft.type = "image";
    draft.mediaGroupId = album;
    draft.attachments = {attached};
    return send(user, draft);
}

void History::react(Id message, Id user, const QString &emoji)
{
    m_world.message(message).reactions << Reaction{user, emoji};
}

void History::readBy(const QList<Id> &users, int exceptLast)
{
    Chat &chat = m_world.chat(m_chat);
    auto end = chat.messages.end();
    // Going back no further than the chat's size keeps this valid when exceptLast is larger; then
    // nothing is marked.
    std::advance(end, -qMin<int>(exceptLast, int(chat.messages.size())));
    for (const Id user : users) {
        for (auto it = chat.messages.begin(); it != end; ++it) {
            if (it->second.user != user)
                it->second.reads[user] = it->second.createdAt.addSecs(40);
            // Own messages count here as well, though they get no read mark. Each user has to be a
            // member of the chat.
            chat.member(user)->readUpTo = it->first;
        }
    }
}

}
