#pragma once

#include "agreement.h"
#include "database/database_service.h"
#include "kit/passing_time.h"
#include "promises.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/read_marks.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/text_sender.h"
#include "service/domains/messages.h"
#include "services/transport/web_socket_service.h"
#include "utils/debug_log_service.h"

#include <random>

using namespace std::chrono_literals;

// Two clients of Anna and one of Boris, who write, change and delete at random, over a network that does its worst.
// The seed decides all of it.
class RandomHour
{
public:
    struct Kind
    {
        bool isAnnaRemoved = false;                 // now and then
        bool hasLongOutages = false;                // up to a quarter of an hour
        bool hasProxy = false;                      // which refuses all sockets
        bool hasLongRefusals = false;               // of whatever is written, up to a quarter of an hour
    };

    RandomHour(quint32 seed, int actions, Kind kind)
        : m_random(seed), m_actionsLeft(actions), m_isAnnaRemoved(kind.isAnnaRemoved), m_hasLongOutages(kind.hasLongOutages),
          m_hasLongRefusals(kind.hasLongRefusals)
    {
        m_changesGeneration = oneOf(2);
        const qint64 skew = below(3) == 0 ? below(120) - 60 : 0;        // the clients' clock may be wrong
        m_service.setClock([this, skew] { return m_time.clock.now().toUTC().addSecs(skew); });
        m_service.start();
        m_time.drawOrder(seed);
        m_anna = m_service.addUser("Anna");
        m_boris = m_service.addUser("Boris");
        const auto [owner, other] = kind.isAnnaRemoved ? std::pair(m_boris, m_anna) : std::pair(m_anna, m_boris);
        m_chats = {m_service.personalChat(m_anna, m_boris), m_service.group("Friends", owner, {other})};
        m_service.write(m_boris, m_chats[0], "hi");
        for (const standin::Id user : {m_anna, m_anna, m_boris})
            m_clients.push_back(std::make_unique<TestAccount>(m_service, user));
        for (const auto &client : m_clients) {
            m_time.watch(*client);
            show(*client);
        }
        if (kind.hasProxy) {
            m_proxy = &m_service.on("GET", "/app/*").answer(503);
            m_service.cutSockets();
        }
        m_time.pass(5s);
        for (const auto &client : m_clients)
            openChat(*client, anyOf(m_chats));
    }

    ~RandomHour() { m_time.freeDatabases(); }

    void live()
    {
        for (; m_actionsLeft > 0; --m_actionsLeft) {
            endMishaps(m_time.clock.elapsed());
            if (oneOf(25))
                beginMishap();
            if (m_isAnnaRemoved && !m_isAnnaOut && oneOf(30))
                removeAnna();
            act(*anyOf(m_clients));
            if (oneOf(3))                           // else the next one does something at the same moment
                m_time.pass(oneOf(4) ? 5s : milliseconds(below(2000)), timeStep);
            if ((m_isAway && m_hasLongOutages) || (m_hasLongRefusals && oneOf(4)))      // people write less without a line
                m_time.pass(milliseconds(below(60'000)), 1s);
            noteGivenUp();
        }
    }

    // The network works again; nobody does anything.
    void reconnect()
    {
        endMishaps(milliseconds::max());
        if (m_proxy)
            m_proxy->remove();
        m_time.arrive();
        m_service.setCapabilities(everything);
        m_service.cutSockets();
        for (const auto &client : m_clients) {
            client->engine->learnCapabilities();
            client->chats().setAppFocused(true);
        }
        m_time.pass(75s, timeStep);
        compareRows("online");
        m_found += m_promises.broken();             // before anybody tries again
    }

    // What is stored tells the same.
    void restartWithoutNetwork()
    {
        m_service.stop();
        for (const auto &client : m_clients)
            restart(*client);
        m_time.pass(1s, timeStep);
        compareRows("without a network");
        m_service.start();
        m_time.pass(20s, timeStep);
    }

    // Everybody looks at every chat.
    void reopenChats()
    {
        for (int pass = 0; pass < 2; ++pass) {
            for (const standin::Id chat : m_chats) {
                for (const auto &client : m_clients) {
                    openChat(*client, chat);
                    for (const Message &message : unsentMessages(*client, chat)) {
                        m_promises.want(*client, "write " + message.text);
                        m_givenUp << message.text;
                        client->chats().actions().retryMessage(chat, message.id);
                    }
                    client->engine->pins.refreshFromServer();
                }
                m_time.pass(35s, timeStep);
            }
        }
    }

    // Nobody looks at any chat, so that something is left unread.
    void sayGoodbye()
    {
        for (const auto &client : m_clients)
            client->chats().setActiveChat(std::nullopt);
        m_time.pass(1s, timeStep);
        for (const standin::Id chat : m_chats) {
            for (const auto &client : m_clients)
                write(*client, chat);
        }
        m_time.pass(10s, timeStep);
    }

    // What is lost, and where a client shows something else than the service holds; empty when all is well.
    QStringList differences()
    {
        QStringList found = m_found + lostTexts() + overtakenTexts() + m_promises.broken();
        m_time.freeDatabases();
        for (size_t i = 0; i < m_clients.size(); ++i) {
            for (const standin::Id chat : m_chats) {
                Agreement agreement(m_service, *m_clients[i], chat, QString("client %1, chat %2:").arg(i).arg(chat));
                found += agreement.differences(m_changesGeneration ? 50 : 100'000);
            }
        }
        return found;
    }

    const QStringList &story() const { return m_story; }

private:
    void compareRows(const QString &when)
    {
        m_time.freeDatabases();
        for (size_t i = 0; i < m_clients.size(); ++i) {
            for (const standin::Id chat : m_chats) {
                Agreement agreement(m_service, *m_clients[i], chat, QString("%1, client %2, chat %3:").arg(when).arg(i).arg(chat));
                m_found += agreement.rowDifferences();
            }
        }
        note("compares rows " + when);
    }

    static constexpr milliseconds timeStep{250};
    static inline const QStringList everything{"write_v2", "read_v2", "multi_device_v2"};

    // Chance

    int below(int end) { return int(m_random() % quint32(end)); }
    bool oneOf(int times) { return below(times) == 0; }
    template<typename List>
    typename List::const_reference anyOf(const List &list) { return list[below(int(list.size()))]; }

    // What people do

    void tell(const TestAccount &client, const QString &what)
    {
        const auto same = [&](const auto &other) { return other.get() == &client; };
        const auto number = std::find_if(m_clients.begin(), m_clients.end(), same) - m_clients.begin();
        note(QString("%1: %2").arg(number).arg(what));
    }
    void note(const QString &what)
    {
        for (const LogEntry &entry : DebugLogService::instance().entries())
            m_story << "    " + entry.text;
        DebugLogService::instance().clear();
        m_story << QString::number(m_time.clock.elapsed().count() / 1000.0, 'f', 1) + "  " + what;
    }

    void openChat(TestAccount &client, standin::Id chat)
    {
        if (isClosed(client, chat))
            return;
        tell(client, QString("opens %1").arg(chat));
        client.chats().setActiveChat(chat);
        client.chats().loader().loadMessages(chat);
        client.chats().reads().markRead(chat);
    }

    void write(TestAccount &client, standin::Id chat)
    {
        const QString text = oneOf(6) ? "ok" : QString("text%1").arg(++m_written);
        if (text != "ok" && !(client.user == m_anna && isAnnaOutOf(chat))) {
            m_expected << text;
            m_lines[{&client, chat}] << text;
        }
        TextSender::Options options;
        const MessageList shown = client.chats().messages().getMessages(chat);
        if (oneOf(8) && !shown.isEmpty()) {
            options.replyTo = shown.last();
            options.replyToId = shown.last()->id;
        }
        tell(client, QString("writes %1 in %2").arg(text).arg(chat));
        if (text != "ok")
            m_promises.want(client, "write " + text);
        client.chats().sender().sendMessage(chat, text, options);
    }

    void edit(TestAccount &client, const Message &message)
    {
        const QString text = QString("edit%1").arg(++m_written);
        tell(client, QString("changes %1 %2 to %3").arg(message.id).arg(message.text, text));
        if (message.isTemporary())
            m_expected.remove(message.text);
        else
            m_promises.want(client, "edit " + text);
        client.chats().actions().editMessage(message.chatId, message.id, text, {});
    }

    void remove(TestAccount &client, const Message &message)
    {
        const bool forAll = !oneOf(3);
        tell(client, QString("deletes %1 %2%3").arg(message.id).arg(message.text, forAll ? " for all" : ""));
        if (message.isTemporary())
            m_expected.remove(message.text);
        else
            m_promises.want(client, QString("delete %1").arg(message.id));
        client.chats().actions().deleteMessage(message.chatId, message.id, forAll);
    }

    void clear(TestAccount &client, standin::Id chat)
    {
        const bool forAll = oneOf(2);
        tell(client, QString("clears %1%2").arg(chat).arg(forAll ? " for all" : ""));
        for (const Message &unsent : unsentMessages(client, chat))
            m_expected.remove(unsent.text);
        m_promises.want(client, QString("clear %1").arg(chat), client.chats().messages().newestConfirmedId(chat).value_or(0));
        client.chats().list().clearChat(chat, forAll);
    }

    void pin(TestAccount &client, const Message &message)
    {
        auto &pins = client.engine->pins;
        const bool isPinned = pins.isPinned(message.chatId, message.id);
        tell(client, QString(isPinned ? "unpins %1" : "pins %1").arg(message.id));
        if (isPinned)
            pins.unpin(message.chatId, message.id);
        else
            pins.pin(message.chatId, message.id);
    }

    void restart(TestAccount &client)
    {
        tell(client, "starts anew");
        m_time.arrive();                            // what it has said counts
        m_time.freeDatabases();
        client.close();
        show(client);
    }

    void show(TestAccount &client)
    {
        client.show([this](QCoro::Task<> task) { m_time.resultOf(std::move(task)); });
        m_promises.listenTo(client);
    }

    void act(TestAccount &client)
    {
        const auto open = client.chats().session().activeChatId;
        const standin::Id chat = open && !oneOf(10) ? *open : anyOf(m_chats);
        if (isClosed(client, chat))
            return client.chats().setActiveChat(std::nullopt);
        const MessageList shown = client.chats().messages().getMessages(chat);
        const MessagePtr message = shown.isEmpty() ? nullptr : shown[shown.size() - 1 - below(std::min<int>(shown.size(), 30))];
        const int wish = below(1000);
        if (wish < 550 || !message || message->isSystem())
            write(client, chat);
        else if (wish < 640 && message->userId == client.user)
            edit(client, *message);
        else if (wish < 730)
            remove(client, *message);
        else if (wish < 830 && !message->isTemporary())
            react(client, *message);
        else if (wish < 850 && !message->isTemporary())
            pin(client, *message);
        else if (wish < 855)
            clear(client, chat);
        else if (wish < 930)
            openChat(client, anyOf(m_chats));
        else if (wish < 950)
            client.chats().setActiveChat(std::nullopt);
        else if (wish < 965)
            client.chats().setAppFocused(!client.chats().session().isAppFocused);
        else if (wish < 975)
            client.chats().loader().loadOlderMessages(chat);
        else if (wish < 985)
            client.chats().onAppResumed();
        else if (wish < 993)
            restart(client);
        else
            client.chats().list().loadChats();
    }

    // Boris takes her out of the group, and after a while back in. What she has under way there may be refused.
    void removeAnna()
    {
        const QString members = QString("/chats/%1/members").arg(m_chats[1]);
        for (const auto &client : m_clients) {
            if (client->user != m_anna)
                continue;
            for (const Message &unsent : unsentMessages(*client, m_chats[1]))
                m_expected.remove(unsent.text);
        }
        m_isAnnaOut = true;
        m_promises.doubt(m_anna);
        m_service.call(m_boris, "DELETE", members + QString("/%1").arg(m_anna));
        until(milliseconds(below(30'000)), "Anna is out of the group", [this, members] {
            m_isAnnaOut = false;
            m_promises.doubt(m_anna);
            m_service.call(m_boris, "POST", members, {{"user_ids", QJsonArray{m_anna}}});
        });
    }
    bool isAnnaOutOf(standin::Id chat) const { return m_isAnnaOut && chat == m_chats[1]; }
    bool isClosed(TestAccount &client, standin::Id chat) const          // nobody can open what isn't listed
    {
        return m_isAnnaRemoved && chat == m_chats[1] && !client.chats().list().getChat(chat);
    }

    void react(TestAccount &client, const Message &message)
    {
        static const QStringList emoji{"👍", "❤️", "😂"};
        const QString chosen = anyOf(emoji);
        tell(client, QString("reacts to %1 with %2").arg(message.id).arg(chosen));
        client.chats().reactions().toggleReaction(message.id, chosen, {}, {});
    }

    // What the network does

    void until(milliseconds end, const QString &what, std::function<void()> repair)
    {
        note(QString("%1 for %2 s").arg(what).arg(end.count() / 1000.0));
        m_mishaps.emplace(m_time.clock.elapsed() + end, std::move(repair));
    }

    void endMishaps(milliseconds time)
    {
        while (!m_mishaps.empty() && m_mishaps.begin()->first <= time) {
            m_time.arrive();                        // what was sent before suffers from it still
            m_mishaps.extract(m_mishaps.begin()).mapped()();
        }
    }

    void spoil(standin::Rule &rule, const QString &what, int longest = 20'000)
    {
        until(milliseconds(below(longest)), what, [&rule] {
            rule.release();
            rule.remove();
        });
    }

    void spoil(standin::EventRule &rule, const QString &what, bool isReversed = false)
    {
        until(milliseconds(below(20'000)), what, [&rule, isReversed] {
            if (isReversed)                         // never a message's status before the message
                rule.releaseReversed();
            else
                rule.release();
            rule.remove();
        });
    }

    void beginMishap()
    {
        static const QStringList events{"*", "message.sent", "message.edited", "message.deleted", "message.reaction"};
        const QString event = anyOf(events);
        const standin::Id victim = oneOf(2) ? m_anna : m_boris;
        m_time.arrive();                            // what was sent before gets through
        if (m_hasLongRefusals && oneOf(3))
            return spoil(m_service.on("POST", "**").from(victim).answer(503), "long refusals", 900'000);
        switch (m_hasLongOutages && oneOf(3) ? 1 : below(15)) {
        case 0:
            note(QString("cuts %1 off").arg(victim));
            return m_service.cutSockets(victim);
        case 1:
            if (std::exchange(m_isAway, true))
                return;
            m_service.stop();
            return until(milliseconds(below(m_hasLongOutages ? 900'000 : 90'000)), "the service is away", [this] {
                m_isAway = false;
                m_service.start();
            });
        case 2: return spoil(m_service.on("POST", "**").from(victim).dropAnswer(), "lost answers");
        case 3: return spoil(m_service.on("*", "**").from(victim).answer(503), "refusals");
        case 4: return spoil(m_service.on("POST", "**").from(victim).hold(), "slow answers");
        case 5: return spoil(m_service.on("GET", "**").from(victim).hold(), "slow readings");
        case 6: return spoil(m_service.events(event).hold(), "held " + event, event != u"*");
        case 7: return spoil(m_service.events(event).repeat(2), "repeated " + event);
        case 8: return spoil(m_service.events(event).without({"client_op_id"}), "keyless " + event);
        case 9: return spoil(m_service.events(event).without({"event_id", "seq"}), "unnumbered " + event);
        case 10: {
            spoil(m_service.events(event).leaveOut(), "withheld " + event);
            return until(20s, "and then a cut", [this] { m_service.cutSockets(); });
        }
        case 11: return spoil(m_service.on("POST", "**").from(victim).answer(408), "time-outs");
        case 12: return spoil(m_service.on("GET", "**").from(victim).breakAfter(100), "broken readings");
        case 13:
            note("hours go by");
            return m_time.pass(std::chrono::minutes(below(15)), 5s);
        default:
            if (!m_changesGeneration)
                return;
            const bool isSecond = oneOf(2);
            note(isSecond ? "the second generation" : "the first generation");
            m_service.setCapabilities(isSecond ? everything : QStringList());
            for (const auto &client : m_clients)
                client->engine->learnCapabilities();
        }
    }

    QList<Message> unsentMessages(TestAccount &client, standin::Id chat)
    {
        QList<Message> messages = m_time.resultOf(client.engine->database.getMessages(chat, 100'000));
        messages.removeIf([](const Message &message) { return !message.isTemporary(); });
        return messages;
    }

    // Every text must have reached the service once, whatever became of it there, or wait for its author to try again.
    QStringList lostTexts()
    {
        QHash<QString, int> arrivals;
        m_service.with([&](standin::World &world) {
            for (const standin::Event &event : world.journal.events()) {
                if (event.type == "message_created")
                    ++arrivals[event.payload["message"]["text"].toString()];
            }
        });
        QHash<QString, QString> unsent;                     // their status
        for (const auto &client : m_clients) {
            for (const standin::Id chat : m_chats) {
                for (const Message &message : unsentMessages(*client, chat))
                    unsent.insert(message.text, nameOf(message.status));
            }
        }
        QStringList found;
        for (const QString &text : std::as_const(m_expected)) {
            if (arrivals[text] != 1 && !(arrivals[text] == 0 && unsent[text] == "failed"))
                found << QString("%1 arrived %2 times, %3").arg(text).arg(arrivals[text]).arg(unsent[text]);
        }
        return found;
    }

    // What a service that is there refuses, or doesn't take for minutes, may go out behind others.
    void noteGivenUp()
    {
        const qint64 oldest = m_time.clock.now().addSecs(-300).toMSecsSinceEpoch();
        for (const auto &client : m_clients) {
            if (m_proxy ? m_isAway : !client->engine->socket.isConnected())
                continue;
            for (const standin::Id chat : m_chats) {
                for (const MessagePtr &message : client->chats().messages().temporaryMessages(chat)) {
                    if (message->status == MessageStatus::failed || -message->id < oldest)
                        m_givenUp << message->text;
                }
            }
        }
    }

    // All others arrive in the order in which they were written.
    QStringList overtakenTexts()
    {
        QHash<QString, standin::Id> arrivals;
        m_service.with([&](standin::World &world) {
            for (const standin::Event &event : world.journal.events()) {
                if (event.type == "message_created")
                    arrivals.insert(event.payload["message"]["text"].toString(), event.id);
            }
        });
        QStringList found;
        for (const auto &[place, texts] : m_lines) {
            QString last;
            for (const QString &text : texts) {
                if (!arrivals.contains(text) || !m_expected.contains(text) || m_givenUp.contains(text))
                    continue;
                if (!last.isEmpty() && arrivals[text] < arrivals[last])
                    found << QString("%1 overtook %2").arg(text, last);
                last = text;
            }
        }
        return found;
    }

    std::mt19937 m_random;
    int m_actionsLeft;
    standin::Service m_service;
    PassingTime m_time{m_service};
    Promises m_promises{m_service};
    standin::Id m_anna = 0, m_boris = 0;
    QList<standin::Id> m_chats;
    std::vector<std::unique_ptr<TestAccount>> m_clients;
    std::multimap<milliseconds, std::function<void()>> m_mishaps;       // by their end: what repairs them
    bool m_isAway = false;
    standin::Rule *m_proxy = nullptr;
    const bool m_isAnnaRemoved;
    const bool m_hasLongOutages;
    const bool m_hasLongRefusals;
    bool m_isAnnaOut = false;
    bool m_changesGeneration = false;               // a reaction that the first one refused stays until the message is read anew
    int m_written = 0;
    QSet<QString> m_expected;                                           // texts that nobody took back before they were sent
    std::map<std::pair<const TestAccount *, standin::Id>, QStringList> m_lines;     // the same by author and chat, in their order
    QSet<QString> m_givenUp;
    QStringList m_story;
    QStringList m_found;
};
