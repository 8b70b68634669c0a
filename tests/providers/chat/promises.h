#pragma once

#include "kit/test_account.h"
#include "providers/chat/sending/text_sender.h"
#include "service/world/world.h"
#include "services/sync/event_sync.h"
#include "utils/custom_emoji_text.h"

#include <set>

// What people did, what they were told of it, and what came of it at the service. All clients may agree about a chat
// that was cleared half an hour after its owner had read that it can't be.
class Promises
{
public:
    explicit Promises(standin::Service &service) : m_service(service) {}

    // Somebody wants something; "edit <new text>", "delete <message>", "clear <chat>", "write <text>".
    void want(TestAccount &client, const QString &deed)
    {
        Wish &wish = m_wishes[{client.user, deed}];
        ++wish.open;
        wish.refusedAt.reset();
        m_service.with([&](standin::World &world) {
            for (const auto &[id, chat] : world.chats)
                wish.newestMessage = std::max(wish.newestMessage, chat.messages.empty() ? 0 : chat.messages.rbegin()->first);
        });
        // Who has lost an answer of the first generation can't know what came of it.
        wish.isCertain &= client.chats().sender().isOutboxOpen();
    }

    // What this person wants at the moment may come to nothing, and there is nobody to tell.
    void doubt(standin::Id user)
    {
        for (auto &[deed, wish] : m_wishes)
            wish.isCertain &= deed.first != user;
    }

    void listenTo(TestAccount &client)                      // each time that it starts
    {
        ChatProvider &chats = client.chats();
        const auto on = [&](auto signal, auto deedOf) {
            QObject::connect(&chats, signal, &chats, [=, this, user = client.user](auto... told) { refused(user, deedOf(told...)); });
        };
        on(&ChatProvider::editFailed, [](qint64, qint64, const EncodedText &text) { return "edit " + text.text; });
        on(&ChatProvider::deleteFailed, [](qint64, qint64 message) { return "delete " + QString::number(message); });
        on(&ChatProvider::clearFailed, [](qint64 chat) { return "clear " + QString::number(chat); });
        client.engine->sync.worker.onComplete([this, user = client.user](const DbOutboxData &row, const OutboxResult &result) {
            if (row.opType == "send_message" && result.error.startsWith("HTTP"))
                refused(user, "write " + json::parseObject(row.payloadJson)["text"].toString());
        });
    }

    // What was done after all, and what wasn't although nobody was told.
    QStringList broken() const
    {
        QStringList found;
        std::set<std::pair<standin::Id, QString>> done;
        m_service.with([&](standin::World &world) {
            for (const standin::Event &event : world.journal.events()) {
                const std::pair deed(event.cause.user, deedOf(event));
                done.insert(deed);
                const auto wish = m_wishes.find(deed);
                if (wish != m_wishes.end() && wish->second.isCertain && wish->second.refusedAt && event.id > *wish->second.refusedAt)
                    found << QString("%1 was told that \"%2\" is refused, and then it was done").arg(deed.first).arg(deed.second);
            }
            for (const auto &[deed, wish] : m_wishes) {
                const bool mustCome = wish.isCertain && wish.open > 0 && !deed.second.startsWith("write");      // texts may wait
                if (mustCome && !done.contains(deed) && !isGone(world, deed, wish.newestMessage))
                    found << QString("nothing came of \"%2\", and nobody told %1").arg(deed.first).arg(deed.second);
            }
        });
        return found;
    }

private:
    struct Wish
    {
        int open = 0;                                       // times that it was wanted and not refused
        std::optional<standin::Id> refusedAt;               // the service's last event then; the last wish counts
        bool isCertain = true;
        standin::Id newestMessage = 0;                      // then
    };

    void refused(standin::Id user, const QString &deed)
    {
        const auto wish = m_wishes.find({user, deed});
        if (wish != m_wishes.end() && --wish->second.open == 0)
            wish->second.refusedAt = m_service.with([](standin::World &world) { return world.journal.lastId(); });
    }

    static QString deedOf(const standin::Event &event)
    {
        if (event.type.startsWith("chat_cleared"))
            return "clear " + QString::number(event.chat);
        if (event.type.startsWith("message_deleted"))
            return "delete " + QString::number(event.payload["message_id"].toInteger());
        const QString text = event.payload["message"]["text"].toString();
        return event.type == "message_edited" ? "edit " + text : event.type == "message_created" ? "write " + text : QString();
    }

    // In another way.
    static bool isGone(standin::World &world, const std::pair<standin::Id, QString> &deed, standin::Id newestMessage)
    {
        const standin::Id id = deed.second.section(' ', 1).toLongLong();
        if (deed.second.startsWith("clear")) {
            const standin::Chat &chat = world.chat(id);
            return std::none_of(chat.messages.begin(), chat.messages.end(), [&](const auto &entry) {
                return entry.first <= newestMessage && chat.member(deed.first)->sees(entry.second);
            });
        }
        return deed.second.startsWith("delete") && std::none_of(world.chats.begin(), world.chats.end(), [&](const auto &entry) {
            const auto message = entry.second.messages.find(id);
            return message != entry.second.messages.end() && entry.second.member(deed.first)->sees(message->second);
        });
    }

    standin::Service &m_service;
    std::map<std::pair<standin::Id, QString>, Wish> m_wishes;
};
