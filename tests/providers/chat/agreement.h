#pragma once

#include "database/database_service.h"
#include "kit/test_account.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/chat/messages/reaction_state.h"
#include "service/domains/pins.h"
#include "service/world/records.h"

// Where a client shows or stores something else of a chat than the service holds.
class Agreement
{
public:
    Agreement(const standin::Service &service, TestAccount &client, standin::Id chat, const QString &name)
        : m_client(client), m_chat(chat), m_name(name)
    {
        service.with([&](standin::World &world) { readHeld(world); });
    }

    QStringList differences(int storedRows)
    {
        const MessageList shown = m_client.chats().messages().getMessages(m_chat);
        MessageList stored = shared(resultOf(m_client.engine->database.getMessages(m_chat, storedRows)));
        stored.removeIf([](const MessagePtr &message) { return message->isTemporary(); });
        compareMessages("shows", shown);
        compareMessages("stores", stored);
        for (const MessagePtr &message : shown.last(std::min(shown.size(), pageSize))) {
            compareStatus("shows", *message);
            if (message->editedAt.has_value() != m_edited.contains(message->id))
                tell(QString("is wrong about whether %1 was edited").arg(message->id));
        }
        compareRow();
        compareCounts();
        return m_found;
    }

    // Of what the list shows of a chat that nobody has opened since.
    QStringList rowDifferences()
    {
        compareRow();
        compareCounts();
        return m_found;
    }

private:
    static constexpr qsizetype pageSize = 50;

    static QString described(qint64 id, const QString &text, QStringList reactions)
    {
        reactions.sort();
        return QString("%1 %2 %3").arg(id).arg(text, reactions.join(' ')).trimmed();
    }

    static QString described(const Message &message)
    {
        QStringList reactions;
        for (const Reaction &reaction : message.reactions)
            reactions << QString::number(reaction.userId) + reaction.emoji;
        return described(message.id, message.text, reactions);
    }

    // Who has read a message of a group is asked when somebody wants to know.
    QString comparable(const QString &status) const { return !m_isPersonal && status == "read" ? "delivered" : status; }

    void readHeld(standin::World &world)
    {
        const standin::Chat &chat = world.chat(m_chat);
        m_isPersonal = chat.isPersonal();
        m_unread = standin::unreadCount(chat, m_client.user);
        m_hearts = int(chat.member(m_client.user)->unseenReactions.size());
        m_readUpTo = chat.member(m_client.user)->readUpTo;
        m_pins = standin::pinsFor(chat, m_client.user);
        for (const auto &[id, message] : chat.messages) {
            if (!chat.member(m_client.user)->sees(message))
                continue;
            QStringList reactions;
            for (const standin::Reaction &reaction : message.reactions)
                reactions << QString::number(reaction.user) + reaction.emoji;
            m_messages << described(id, message.text, reactions);
            if (message.user == m_client.user)
                m_statuses.insert(id, comparable(message.status()));
            if (message.editedAt.isValid())
                m_edited << id;
            if (message.type != "system")
                m_preview = QString("%1 %2").arg(id).arg(message.text);
        }
    }

    void tell(const QString &difference) { m_found << m_name + ' ' + difference; }

    // The newest page must be equal; before it there may be less, but nothing that the service doesn't hold.
    void compareMessages(const QString &does, const MessageList &messages)
    {
        QStringList here;
        for (const MessagePtr &message : messages)
            here << described(*message);
        const QStringList newest = m_messages.last(std::min(m_messages.size(), pageSize));
        if (here.last(std::min(here.size(), pageSize)) != newest)
            tell(does + " other newest messages");
        const QSet<QString> known(m_messages.begin(), m_messages.end()), present(here.begin(), here.end());
        for (const QString &line : here) {
            if (!known.contains(line))
                tell(QString("%1 \"%2\", held is \"%3\"").arg(does, line, held(line.section(' ', 0, 0))));
        }
        for (const QString &line : newest) {
            if (!present.contains(line))
                tell(QString("%1 no \"%2\"").arg(does, line));
        }
    }

    QString held(const QString &id) const
    {
        const auto found = std::find_if(m_messages.begin(), m_messages.end(),
                                        [&](const QString &line) { return line.section(' ', 0, 0) == id; });
        return found == m_messages.end() ? QString() : *found;
    }

    void compareStatus(const QString &does, const Message &message)
    {
        const QString status = m_statuses.value(message.id);
        if (!status.isNull() && comparable(nameOf(message.status)) != status)
            tell(QString("%1 %2 as %3 in place of %4").arg(does).arg(message.id).arg(nameOf(message.status), status));
    }

    void compareRow()
    {
        const ChatPtr chat = m_client.chats().list().getChat(m_chat);
        if (!chat && m_isPersonal && m_messages.isEmpty())      // those are left out
            return;
        if (!chat)
            return tell("lists no such chat");
        const auto &last = chat->lastMessage;
        const QString preview = last && !last->isSystem() ? QString("%1 %2").arg(last->id).arg(last->text) : QString();
        if (last && last->isTemporary())            // it waits for its author to try again
            return;
        if (preview != m_preview)
            tell(QString("lists \"%1\" in place of \"%2\"").arg(preview, m_preview));
        const QList<qint64> unseen = m_client.chats().reactions().getUnseenReactionIds(m_chat);
        if (m_hearts == 0 && (chat->unseenReactionsCount > 0 || !unseen.isEmpty()))
            tell("shows a heart for reactions that were seen or are gone");
    }

    void compareCounts()
    {
        const ChatPtr chat = m_client.chats().list().getChat(m_chat);
        if (!chat)
            return;
        if (const auto &last = chat->lastMessage; last && !last->isTemporary())
            compareStatus("lists", *last);
        if (chat->unreadCount != m_unread)
            tell(QString("counts %1 unread in place of %2, those after %3").arg(chat->unreadCount).arg(m_unread).arg(m_readUpTo));
        if (m_client.engine->pins.getPinnedMessageIds(m_chat) != m_pins)
            tell("has other pins");
    }

    TestAccount &m_client;
    const standin::Id m_chat;
    const QString m_name;
    bool m_isPersonal = false;
    QStringList m_messages;                         // what the service holds for this person, oldest first
    QHash<standin::Id, QString> m_statuses;         // of the person's own messages
    QSet<standin::Id> m_edited;
    QString m_preview;
    int m_unread = 0;
    standin::Id m_readUpTo = 0;
    int m_hearts = 0;                               // reactions that the person hasn't seen
    QList<standin::Id> m_pins;
    QStringList m_found;
};
