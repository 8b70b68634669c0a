/*
 * Makes the same change to messages known to a client by the socket, by the log or by both in
 * either order, and checks that the loaded messages, the database and all that refers to them
 * agree. init() builds a chat with an answer, a reaction, a pin and two drafts, so that a change
 * has something to touch in each of these places. everythingAgrees() holds back what the service
 * would say about chats, makes the change by happen(), lets socket and log speak in the order of
 * the row and compares plain strings made by described(). A step has to be followed by
 * m_time->pass(), or what it set off may not have happened yet.
 */
#include "database/database_service.h"
#include "kit/passing_time.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/chat/messages/reaction_state.h"
#include "service/world/world.h"
#include "services/sync/event_sync.h"

using namespace std::chrono_literals;

// What happens to messages is told by the socket and by the log, and either may come first or alone. Afterwards all that
// knows of these messages agrees, without asking the service.
class ToldEitherWayTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    // Made for the service, so it is created after it and destroyed before it.
    std::unique_ptr<PassingTime> m_time;
    // m_hers gets the answer and the reaction, m_his is pinned, and each of them has a draft that
    // refers to it.
    standin::Id m_anna = 0, m_boris = 0, m_chat = 0, m_hers = 0, m_his = 0;
    std::unique_ptr<TestAccount> m_client;

    ChatProvider &chats() { return m_client->chats(); }
    MessagePtr shown(standin::Id id) { return chats().messages().findLoadedMessage(m_chat, id); }

    // A quote is written out, as in "answer to hers", so a quote that is out of date shows up; an
    // answer whose quote has gone is just "answer".
    static QString described(const MessageList &messages)
    {
        QStringList texts;
        for (const MessagePtr &message : messages)
            texts << (message->replyTo ? message->text + " to " + message->replyTo->text : message->text);
        return texts.join(", ");
    }
    // The strings are compared as a whole, so the order is fixed: row, heart, pins, drafts. "his
    // (2)" is the last message and the unread count; without a last message " (0)" is left.
    QString described()                                     // all that is known of the messages beside themselves
    {
        const ChatPtr row = chats().list().getChat(m_chat);
        if (!row)
            return "no row";
        QStringList known{QString("%1 (%2)").arg(row->lastMessage ? row->lastMessage->text : QString()).arg(row->unreadCount)};
        // Either the count in the row or an id held by the reactions is enough, so a change that
        // reaches just one of the two still shows a heart.
        if (row->unseenReactionsCount > 0 || !chats().reactions().getUnseenReactionIds(m_chat).isEmpty())
            known << "a heart";
        const PinnedMessagesProvider &pins = m_client->engine->pins;
        // A pin without a known body is written as "pinned " with nothing behind it and so can't
        // pass for no pin.
        for (const qint64 id : pins.getPinnedMessageIds(m_chat))
            known << "pinned " + pins.getPinnedMessageBody(m_chat, id).value_or(Message()).text;
        // A pointer alone doesn't prove that the message is still there, so isGone() is asked as
        // well. The draft's text is listed in any case and only its tie to the message is left
        // out.
        const auto isThere = [this](const MessagePtr &message) { return message && !chats().messages().isGone(m_chat, message->id); };
        ChatMemory &memory = chats().memory();
        for (const ChatDraft &draft : QList{memory.getDraft(m_chat)} + memory.getWaitingDrafts(m_chat))
            known << draft.text + (isThere(draft.answered) ? " as an answer" : isThere(draft.edited) ? " as an edit" : "");
        return known.join(", ");
    }

    // Has the log asked now instead of waiting until the client does so by itself, so that a row
    // decides when the log speaks.
    void catchUp()
    {
        m_client->engine->sync.catchUp.probe(m_client->engine->api);
        m_time->pass(2s);
    }

    void happen(const QString &what)
    {
        const QString chat = QString("/chats/%1").arg(m_chat);
        if (what.startsWith("cleared")) {
            m_service->call(m_anna, "POST", chat + "/clear?for_all=" + (what == "cleared for all" ? "1" : "0"));
            return;
        }
        // An edit is made by the author of the message, but both deletions are the user's, even
        // that of the other member's message.
        for (const auto &[author, id, text] : {std::tuple(m_anna, m_hers, "Hers"), std::tuple(m_boris, m_his, "His")}) {
            if (what == "edited")
                m_service->call(author, "PUT", chat + QString("/messages/%1").arg(id), {{"text", text}});
            else
                m_service->call(m_anna, "DELETE", QString("/messages/%1?for_all=%2").arg(id).arg(what == "deleted for all"));
        }
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_time = std::make_unique<PassingTime>(*m_service);
        m_service->start();
        m_anna = m_service->addUser("Anna");
        m_boris = m_service->addUser("Boris");
        m_chat = m_service->personalChat(m_anna, m_boris);
        // Written before the client exists, so it comes with the first loading. The two later ones
        // arrive while it runs and make the unread count 2.
        m_hers = m_service->write(m_anna, m_chat, "hers");
        m_client = std::make_unique<TestAccount>(*m_service, m_anna);
        m_client->show();
        m_time->pass(3s);
        m_service->write(m_boris, m_chat, "answer", {{"reply_to_id", m_hers}});
        m_his = m_service->write(m_boris, m_chat, "his");
        m_time->pass(3s);
        m_service->call(m_boris, "POST", QString("/messages/%1/react").arg(m_hers), {{"emoji", "👍"}});
        // The pin is set straight in the service's world, and the two calls below tell the client
        // of it by hand: first the id, then the text.
        m_service->with([this](standin::World &world) { world.chat(m_chat).pins = {m_his}; });
        m_client->engine->pins.applyRemoteChange(m_chat, m_his, {}, false);
        m_client->engine->pins.ensurePinnedBodyLoaded(m_chat, m_his);
        m_time->pass(3s);
        // Both messages have to be loaded by now, since the drafts keep what shown() finds.
        ChatDraft answer{{"thanks", {}}, shown(m_his)}, edit{{"better", {}}, nullptr, shown(m_hers)};
        chats().memory().saveDraft(m_chat, answer, {edit});
    }
    void cleanup()
    {
        m_client.reset();
        m_time.reset();
        m_service.reset();
    }

    void everythingAgrees_data()
    {
        QTest::addColumn<QString>("what");
        QTest::addColumn<QString>("way");
        QTest::addColumn<bool>("isLoaded");
        QTest::addColumn<QString>("messages");
        QTest::addColumn<QString>("known");
        // Each line has the messages and then what is known beside them. Deleting for all takes
        // the quote out of the answer, deleting for oneself leaves it. The unread count goes from
        // 2 to 1 with the deleted message and to 0 with a clear, and the drafts keep their text
        // throughout.
        const QList<std::tuple<const char *, const char *, const char *>> happenings{
            {"edited", "Hers, answer to Hers, His", "His (2), a heart, pinned His, thanks as an answer, better as an edit"},
            {"deleted for all", "answer", "answer (1), thanks, better"},
            {"deleted for me", "answer to hers", "answer (1), thanks, better"},
            {"cleared for all", "", " (0), thanks, better"},
            {"cleared for me", "", " (0), thanks, better"},
        };
        // 5 changes, 4 ways and 2 states make 40 rows; the 2 clears by the socket alone are left
        // out in both states, so 36 remain.
        for (const auto &[what, messages, known] : happenings) {
            for (const char *way : {"the socket alone", "the log alone", "the socket first", "the log first"}) {
                for (const bool isLoaded : {true, false}) {
                    // Without its number a clear says nothing.
                    if (way != QString("the socket alone") || !QString(what).startsWith("cleared"))
                        QTest::addRow("%s, %s%s", what, way, isLoaded ? "" : ", not loaded") << what << way << isLoaded << messages << known;
                }
            }
        }
    }
    void everythingAgrees()
    {
        QFETCH(QString, what);
        QFETCH(QString, way);
        QFETCH(bool, isLoaded);
        // Empties the memory of messages alone; the comparison below shows that the rest is still
        // known.
        if (!isLoaded)
            chats().messages().dropChat(m_chat);
        QCOMPARE(described(), "his (2), a heart, pinned his, thanks as an answer, better as an edit");
        // The list of chats and the chat itself would bring the right state from the service and
        // hide what the client failed to work out, so these answers are held until the first
        // comparisons are done.
        auto &answers = m_service->on("GET", "**").from(m_anna).hold().when([this](const standin::Request &request) {
            return request.path == "/chats" || request.path == QString("/chats/%1").arg(m_chat);
        });
        auto &events = m_service->events();
        // The socket's events lose what ties them to the log. "the socket first" needs no rule, as
        // its events pass freely before catchUp().
        if (way == "the socket alone")
            events.without({"event_id", "seq"});
        else if (way == "the log alone")
            events.leaveOut();
        else if (way == "the log first")
            events.hold();
        happen(what);
        m_time->pass(2s);
        if (way != "the socket alone")
            catchUp();
        // For "the log first" the held events come only now, when the log has already told the
        // same.
        events.release();
        events.remove();
        m_time->pass(2s);

        const auto stored = [this] { return described(shared(resultOf(m_client->engine->database.getMessages(m_chat, 10)))); };
        // A row that dropped the chat has no loaded list to compare, so there the database has to
        // do.
        if (isLoaded)
            QTEST(described(chats().messages().getMessages(m_chat)), "messages");
        QTEST(stored(), "messages");
        QTEST(described(), "known");
        // The service's own answers come last and must change nothing.
        answers.release();
        answers.remove();
        m_time->pass(10s);
        QTEST(stored(), "messages");
        QTEST(described(), "known");
    }
};

QTEST_GUILESS_MAIN(ToldEitherWayTest)
#include "told_either_way_test.moc"
