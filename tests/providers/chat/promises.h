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
    void want(TestAccount &client, const QString &deed, standin::Id newestSeen = 0)
    {
        Wish &wish = m_wishes[{client.user, deed}];
        Wish::Part &part = wish.parts[&client];
        ++part.open;
        part.newestSeen = std::max(part.newestSeen, newestSeen);
        wish.refusedAt.reset();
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
            QObject::connect(&chats, signal, &chats, [=, this, &client](auto... told) { refused(client, deedOf(told...)); });
        };
        on(&ChatProvider::editFailed, [](qint64, qint64, const EncodedText &text) { return "edit " + text.text; });
        on(&ChatProvider::deleteFailed, [](qint64, qint64 message) { return "delete " + QString::number(message); });
        on(&ChatProvider::clearFailed, [](qint64 chat) { return "clear " + QString::number(chat); });
        client.engine->sync.worker.onComplete([this, &client](const DbOutboxData &row, const OutboxResult &result) {
            if (row.opType == "send_message" && result.error.startsWith("HTTP"))
                refused(client, "write " + json::parseObject(row.payloadJson)["text"].toString());
            if (row.opType == "clear_chat" && result.isDone())
                cleared(client, "clear " + QString::number(row.chatId.value_or(0)));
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
                const bool mustCome = wish.isCertain && wish.isOpen() && !deed.second.startsWith("write");      // texts may wait
                const bool isDone = !deed.second.startsWith("clear") && done.contains(deed);        // an earlier clear isn't this one
                const bool isAllGone = std::ranges::all_of(wish.parts, [&](const auto &device) {
                    return device.second.open == 0 || isGone(world, deed, device.second.newestSeen);
                });
                if (mustCome && !isDone && !isAllGone)
                    found << QString("nothing came of \"%2\", and nobody told %1").arg(deed.first).arg(deed.second);
            }
        });
        return found;
    }

private:
    struct Wish
    {
        struct Part
        {
            int open = 0;                                   // times that it was wanted and not refused
            standin::Id newestSeen = 0;                     // of the messages that are to be cleared
        };
        std::map<const TestAccount *, Part> parts;          // by device
        std::optional<standin::Id> refusedAt;               // the service's last event then; the last wish counts
        bool isCertain = true;

        bool isOpen() const { return std::ranges::any_of(parts, [](const auto &device) { return device.second.open > 0; }); }
    };

    // Several clears of a chat are told once: who hears that it can't be cleared doesn't count how often they tried. An
    // earlier one may still be on its way then.
    void refused(TestAccount &client, const QString &deed)
    {
        const auto found = m_wishes.find({client.user, deed});
        if (found == m_wishes.end() || !found->second.isOpen())
            return;
        Wish &wish = found->second;
        Wish::Part &part = wish.parts[&client];
        const bool isOneOfSeveral = std::exchange(part.open, deed.startsWith("clear") ? 0 : std::max(part.open - 1, 0)) > 1;
        if (part.open == 0)
            part.newestSeen = 0;
        if (!isOneOfSeveral && !wish.isOpen())
            wish.refusedAt = m_service.with([](standin::World &world) { return world.journal.lastId(); });
    }

    void cleared(TestAccount &client, const QString &deed)
    {
        int &open = m_wishes[{client.user, deed}].parts[&client].open;
        open = std::max(open - 1, 0);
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
    static bool isGone(standin::World &world, const std::pair<standin::Id, QString> &deed, standin::Id newestSeen)
    {
        const standin::Id id = deed.second.section(' ', 1).toLongLong();
        if (deed.second.startsWith("clear")) {
            const standin::Chat &chat = world.chat(id);
            return std::none_of(chat.messages.begin(), chat.messages.end(), [&](const auto &entry) {
                return entry.first <= newestSeen && chat.member(deed.first)->sees(entry.second);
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
