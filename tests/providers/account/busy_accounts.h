/*
 * Runs two accounts on one client through a random mix of sending, receiving, failures and
 * switches, and notes whatever crosses from one to the other. live() makes the unrest;
 * comeToRest() then lets both settle, compares the client with the service and frees the databases
 * to read their files, so it belongs last. In between, look() checks what is shown at each change
 * of the chats, and checkRequests() what was sent since its last call. Faults don't stop the run:
 * they gather in found(), which is empty after a good one.
 */
#pragma once

#include "database/sql_query.h"
#include "kit/passing_time.h"
#include "kit/shared_machine.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/read_marks.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/chat/uploads/media_uploads.h"
#include "service/world/records.h"
#include "utils/debug_log_service.h"

#include <SQLiteCpp/SQLiteCpp.h>

#include <random>

using namespace std::chrono_literals;

// Anna and Boris share a program. Whoever has it writes and sends files, others write to both, and again and again the
// other one takes over, in the middle of everything. The seed decides all of it.
class BusyAccounts
{
public:
    explicit BusyAccounts(quint32 seed) : m_random(seed)
    {
        m_service.start();
        m_time.drawOrder(seed);
        m_people = {m_service.addUser("Anna"), m_service.addUser("Boris")};
        m_clara = m_service.addUser("Clara");
        // Clara is in all five chats: this shared group, and a personal chat and a "Friends" group
        // for each of the two. Whatever shows up from the other person's two chats has leaked.
        m_chats = {m_service.group("Everybody", m_clara, m_people)};
        for (const standin::Id person : m_people) {
            m_chats << m_service.personalChat(person, m_clara) << m_service.group("Friends", person, {m_clara});
            m_service.makeContacts(person, m_clara);
            // Each gives Clara a nickname with their own mark, so look() can tell whose nickname
            // is on show.
            m_service.call(person, "PUT", QString("/contacts/%1/nickname").arg(m_clara), {{"nickname", mark(person)}});
        }
        m_machine = std::make_unique<SharedMachine>(m_service, m_people);
        QFile picture(m_machine->client.home.filePath("file.bin"));
        if (picture.open(QFile::WriteOnly))
            picture.write(QByteArray(3000, 'x'));
        m_file = picture.fileName();
        m_time.watch(m_machine->client);
        // Connected before the engine starts, so the states shown during start-up are checked too.
        QObject::connect(&chats(), &ChatProvider::changed, [this] { look(); });
        m_time.resultOf(m_machine->client.engine->start());
        m_machine->all.auth.checkAuth();
        m_time.pass(5s);
        // Slot 0 comes last, so live() begins with it. Both of these takeovers already count in
        // switches().
        for (const int slot : {1, 0})               // both have been here before, so the program knows who they are
            takeOver(slot);
    }

    ~BusyAccounts()
    {
        // m_time has been watching the client, so the databases are freed while the machine still
        // exists.
        m_time.freeDatabases();
        m_machine.reset();
    }

    void live(int switches)
    {
        for (int done = 0; done < switches; ++done) {
            // A round has 0 to 7 deeds and then one change of account. Time passes after only
            // about a third of the deeds, so the others follow at once, with earlier work still
            // under way.
            for (int deeds = below(8); deeds > 0; --deeds) {
                act();
                if (oneOf(3))
                    m_time.pass(milliseconds(below(1500)), timeStep);
            }
            // A mishap outlasts its round: it ends when the next one begins or when live() does,
            // so switches happen in the middle of it.
            if (oneOf(10))
                beginMishap();
            change();
            if (done % 20 == 0)
                checkRequests();
        }
        // Requests still held back are let go before the last check.
        endMishaps();
        checkRequests();
    }

    // Both have time to send what they have written, and everything is compared with what the service holds.
    void comeToRest()
    {
        // Four turns give each slot two visits, so what one sends during the first can be seen by
        // the other on a later one.
        for (int turn = 0; turn < 4; ++turn) {
            takeOver(1 - m_machine->client.accounts.activeSlot());
            m_time.pass(90s, 1s);
            compareChats();
        }
        compareTexts();
        checkRequests();
        // Comes last, because it frees the databases that the steps above still work with.
        checkStored();
    }

    const QStringList &found() const { return m_found; }
    int switches() const { return m_switches; }

private:
    static constexpr milliseconds timeStep{50};

    ChatProvider &chats() { return m_machine->client.chats(); }
    // Texts and nicknames carry the mark of whoever made them: person 7 might write "of-7 12".
    // Found in the wrong place, a text thus names its writer.
    QString mark(standin::Id person) const { return QString("of-%1").arg(person); }
    // Gives 0 to end - 1, so end must be above 0, and anyOf() needs a non-empty list. The C++
    // standard fixes the output of mt19937 but not that of its distributions, so the plain
    // remainder draws the same numbers with any library.
    int below(int end) { return int(m_random() % quint32(end)); }
    bool oneOf(int times) { return below(times) == 0; }
    template<typename List>
    typename List::const_reference anyOf(const List &list) { return list[below(int(list.size()))]; }

    // Notes a fault once, since look() meets the same one again at each change.
    void tell(const QString &fault)
    {
        if (!m_found.contains(fault))
            m_found << fault;
    }

    // A chat the service doesn't know counts as one the person isn't in, so made-up ids are told
    // as faults too.
    bool isIn(standin::Id person, standin::Id chat) const
    {
        return m_service.with([=](standin::World &world) {
            const auto found = world.chats.find(chat);
            return found != world.chats.end() && found->second.member(person);
        });
    }

    // What happens

    void act()
    {
        const auto me = chats().session().currentUserId;
        // The running number makes each text unique, which compareTexts() needs to count arrivals
        // by text alone.
        const QString text = QString("%1 %2").arg(mark(me.value_or(0))).arg(++m_written);
        QList<ChatPtr> own = chats().list().chats();
        // When nobody is signed in or no chat is loaded, only Clara can act. Past this point there
        // is a user and at least one chat.
        if (!me || own.isEmpty() || oneOf(3)) {
            m_service.write(m_clara, anyOf(m_chats), QString("%1 %2").arg(mark(m_clara)).arg(m_written));
            return;
        }
        const standin::Id chat = anyOf(own)->id;
        const MessageList shown = chats().messages().getMessages(chat);
        // Of twelve equal chances, 0 to 6 have one deed each, 7 and 8 send a file, and the
        // remaining three send a text.
        switch (below(12)) {
        case 0:
            chats().setActiveChat(chat);
            chats().loader().loadMessages(chat);
            chats().reads().markRead(chat);
            return;
        case 1:
            chats().onAppResumed();
            return;
        case 2:
            chats().setAppFocused(!chats().session().isAppFocused);
            return;
        case 3:
            // A temporary message has an id that only this client knows, so reactions, edits and
            // pins wait for a message the service has numbered.
            if (!shown.isEmpty() && !shown.last()->isTemporary())
                chats().reactions().toggleReaction(shown.last()->id, "👍", {}, {});
            return;
        case 4:
            if (!shown.isEmpty() && shown.last()->userId == me && !shown.last()->isTemporary())
                chats().actions().editMessage(chat, shown.last()->id, shown.last()->text + " again", {});
            return;
        case 5:
            chats().list().togglePinChat(chat);
            return;
        case 6:
            if (!shown.isEmpty() && !shown.last()->isTemporary())
                m_machine->client.engine->pins.pin(chat, shown.last()->id);
            return;
        case 7:
        case 8:
            // Noted before sending: from here on the text must arrive exactly once, whatever
            // switch or mishap comes in between.
            m_expected << text;
            chats().uploads().sendMediaInBubble({.chatId = chat, .filePath = m_file, .attachmentType = "file", .fileSize = 3000,
                                                 .fileName = "file.bin", .text = text, .sendAsFile = true, .uploadType = "file"});
            return;
        default:
            m_expected << text;
            chats().sender().sendMessage(chat, text, {});
        }
    }

    // Mostly the other one takes over at once; sometimes somebody asks twice, or nearly signs in.
    void change()
    {
        AccountSwitcher &switcher = m_machine->switcher;
        const int other = 1 - m_machine->client.accounts.activeSlot();
        // Without the second argument a switch has to be refused while messages are going out.
        // takeOver() passes true and goes through all the same.
        if (chats().sender().hasActiveSends() && outcome(switcher.switchTo(other)) != AccountSwitchOutcome::sending)
            tell("a switch did not wait for what was being sent");
        if (oneOf(15)) {
            switcher.beginAddAccount();
            m_time.pass(milliseconds(below(4000)), timeStep);
            switcher.cancelAddAccount();
        }
        takeOver(other);
    }

    void takeOver(int slot)
    {
        AccountSwitcher &switcher = m_machine->switcher;
        m_time.passUntil([&] { return !switcher.isSwitching(); });
        // The switch is started but not awaited, so that the calls below fall into the middle of
        // it.
        const auto switched = switcher.switchTo(slot, true);
        if (oneOf(4))
            chats().onAppResumed();                 // the same click has brought the window to the front
        // As long as the active slot hasn't changed, the first switch is still running and a
        // second must be refused as busy.
        if (m_machine->client.accounts.activeSlot() != slot && outcome(switcher.switchTo(slot, true)) != AccountSwitchOutcome::busy)
            tell("two switches ran at once");
        m_time.passUntil([&] { return switched.isReady(); });
        ++m_switches;
        if (m_machine->user() != m_people[slot])
            tell(QString("slot %1 was taken over by %2").arg(slot).arg(m_machine->user()));
        // Two times in three less than 400 ms pass, so the next switch often meets loads that have
        // only just begun.
        m_time.pass(milliseconds(below(oneOf(3) ? 4000 : 400)), timeStep);
    }

    // Of a request that is refused at once.
    static AccountSwitchOutcome outcome(QCoro::Task<AccountSwitchOutcome> task)
    {
        // A refusal is ready as soon as the call returns. Otherwise the task goes on by itself,
        // and "done" here means only that it wasn't refused at once.
        const Deferred<AccountSwitchOutcome> result;
        detail::forward(std::move(task), result);
        return result.isReady() ? result.get() : AccountSwitchOutcome::done;
    }

    void beginMishap()
    {
        // m_mishap holds a single rule, so the old one has to go before another is set.
        endMishaps();
        const standin::Id victim = anyOf(m_people);
        switch (below(5)) {
        case 0: return m_service.cutSockets(victim);
        // Without the answer the client can't know whether its text has arrived. If it sends
        // again, compareTexts() shows whether the text came twice.
        case 1: m_mishap = &m_service.on("POST", "**").from(victim).dropAnswer(); return;
        case 2: m_mishap = &m_service.on("*", "**").from(victim).answer(503); return;
        case 3: m_mishap = &m_service.on("POST", "**").from(victim).hold(); return;
        default: m_mishap = &m_service.on("GET", "**").from(victim).hold(); return;
        }
    }

    void endMishaps()
    {
        if (!m_mishap)
            return;
        // The rule is removed before release(), so no new request is caught while the held ones go
        // on. exchange() clears the pointer, and a second call does nothing.
        m_mishap->remove();
        std::exchange(m_mishap, nullptr)->release();
    }

    // What is seen

    void look()
    {
        const ChatProvider &provider = chats();
        const auto me = provider.session().currentUserId;
        const auto check = [&](standin::Id chat, const char *what) {
            // With nobody signed in, any chat on show is a fault.
            if (!me || !isIn(*me, chat))
                tell(QString("%1 sees %2 of chat %3").arg(me.value_or(0)).arg(what).arg(chat));
        };
        for (const ChatPtr &chat : chats().list().chats())
            check(chat->id, "the row");
        for (const qint64 chat : chats().messages().chatIds()) {
            check(chat, "messages");
            for (const MessagePtr &message : chats().messages().temporaryMessages(chat)) {
                // An empty me is unequal to each user id, so an unsent message shown while nobody
                // is signed in is told as well.
                if (message->userId != me)
                    tell(QString("%1 sees an unsent message of %2").arg(me.value_or(0)).arg(message->userId));
            }
        }
        for (const UploadTask *task : chats().uploads().tasks()) {
            if (!task->text.startsWith(mark(me.value_or(0))))
                tell(QString("%1 sees the upload \"%2\"").arg(me.value_or(0)).arg(task->text));
        }
        const QString nickname = m_machine->client.engine->nicknames.nickname(m_clara);
        // A null nickname only means that none is known at the moment; one with the other person's
        // mark is a fault.
        if (!nickname.isNull() && nickname != mark(me.value_or(0)))
            tell(QString("%1 sees the nickname \"%2\"").arg(me.value_or(0)).arg(nickname));
    }

    // Whether everybody has said only what is theirs.
    void checkRequests()
    {
        // Matches "/chats/5" as well as "/v2/chats/5/messages", but not "/chats/unread-count",
        // which names no chat. Without a match the captured text is empty and the id becomes 0,
        // which the check below passes over.
        static const QRegularExpression chatPath("^/(?:v2/)?chats/(\\d+)(?:/|$)"), messagePath("^/(?:v2/)?messages/(\\d+)(?:/|$)");
        for (const standin::Request &request : m_service.requests("*", "**")) {
            // Leaves out Clara's requests and those that belong to neither account.
            if (!m_people.contains(request.user))
                continue;
            const auto inChat = chatPath.match(request.path), ofMessage = messagePath.match(request.path);
            standin::Id chat = inChat.captured(1).toLongLong();
            if (ofMessage.hasMatch()) {
                const standin::Id message = ofMessage.captured(1).toLongLong();
                chat = m_service.with([=](standin::World &world) {
                    const auto found = world.chatByMessage.find(message);
                    return found == world.chatByMessage.end() ? 0 : found->second;
                });
            }
            if (chat != 0 && !isIn(request.user, chat))
                tell(QString("%1 has asked for %2 %3").arg(request.user).arg(request.method, request.path));
            for (const standin::Id person : m_people) {
                if (person != request.user && request.body.contains(mark(person).toUtf8()))
                    tell(QString("%1 has sent what %2 wrote: %3").arg(request.user).arg(person).arg(request.path));
            }
            const QByteArray device = request.header("X-Kolta-Device-Id");
            // A device unknown so far falls back to the asking user and passes. m_devices outlives
            // forgetRequests(), so a device that changes hands is noticed between checks too.
            if (!device.isEmpty() && m_devices.value(device, request.user) != request.user)
                tell(QString("%1 uses the device of %2: %3").arg(request.user).arg(m_devices[device]).arg(request.path));
            if (!device.isEmpty())
                m_devices.insert(device, request.user);
        }
        // Forgetting them keeps each request from being judged twice and the list from growing
        // through a long run.
        m_service.forgetRequests();
    }

    // What is left in the end

    QStringList held(standin::Id person, standin::Id chat) const
    {
        return m_service.with([=](standin::World &world) {
            QStringList texts;
            const standin::Chat &held = world.chat(chat);
            for (const auto &[id, message] : held.messages) {
                if (held.member(person)->sees(message))
                    texts << QString("%1 %2").arg(id).arg(message.text);
            }
            // last(n) must not ask for more than the list has, so a chat with 12 visible texts
            // gives 12 and one with 45 gives the final 30.
            return texts.last(std::min<qsizetype>(texts.size(), 30));
        });
    }

    void compareChats()
    {
        const standin::Id me = m_machine->user();
        for (const ChatPtr &chat : chats().list().chats()) {
            const int unread = m_service.with([&](standin::World &world) { return standin::unreadCount(world.chat(chat->id), me); });
            if (chat->unreadCount != unread)
                tell(QString("%1 counts %2 unread in %3, not %4").arg(me).arg(chat->unreadCount).arg(chat->id).arg(unread));
            chats().loader().loadMessages(chat->id);
            m_time.pass(1s, timeStep);
            QStringList shown;
            for (const MessagePtr &message : chats().messages().getMessages(chat->id))
                shown << QString("%1 %2").arg(message->id).arg(message->text);
            const QStringList newest = held(me, chat->id);
            // Only the tail is compared, as the client may hold older messages too: of 45 shown,
            // the last 30 count. With 12 shown against 30 held the lists differ, and the gap is
            // told.
            if (shown.last(std::min(shown.size(), newest.size())) != newest)
                tell(QString("%1 sees in %2:\n  %3\nand not:\n  %4").arg(me).arg(chat->id).arg(shown.join("\n  "), newest.join("\n  ")));
        }
        const int other = 1 - m_machine->client.accounts.activeSlot();
        // The other account isn't active, so its count is refreshed on its own and compared with
        // what the service answers to that person.
        m_machine->all.unread.refresh(true);
        m_time.pass(1s, timeStep);
        const int waiting = m_service.call(m_people[other], "GET", "/chats/unread-count").object()["unread"].toInt();
        if (m_machine->all.unread.count(other) != waiting)
            tell(QString("%1 unread for slot %2 in place of %3").arg(m_machine->all.unread.count(other)).arg(other).arg(waiting));
    }

    void compareTexts()
    {
        QHash<QString, int> arrivals;
        m_service.with([&](standin::World &world) {
            for (const standin::Event &event : world.journal.events()) {
                // Edits don't count as arrivals: only the creation of a message does, with the
                // text it had then.
                if (event.type == "message_created")
                    ++arrivals[event.payload["message"]["text"].toString()];
            }
        });
        for (const QString &text : std::as_const(m_expected)) {
            // 0 means that the text was lost on the way, 2 that it was sent again although it had
            // arrived.
            if (arrivals[text] != 1)
                tell(QString("\"%1\" arrived %2 times").arg(text).arg(arrivals[text]));
        }
    }

    void checkStored()
    {
        // The files are opened directly below, so the client has to let go of them first.
        m_time.freeDatabases();
        for (int slot = 0; slot < 2; ++slot) {
            const QString path = m_machine->client.folders.support + '/' + AccountScope(slot).dbFileName();
            SQLite::Database database(path.toStdString());
            for (const char *table : {"db_chats", "db_messages", "db_chat_events", "db_outbox", "db_media_uploads", "db_unsent_changes"}) {
                // db_chats has the chat in its own id column; the other tables refer to it by
                // chat_id.
                const bool isChats = QLatin1String(table) == QLatin1String("db_chats");
                SQLite::Statement row(database, QString("SELECT DISTINCT %1 FROM %2").arg(isChats ? "id" : "chat_id", table).toStdString());
                while (row.executeStep()) {
                    if (!isIn(m_people[slot], row.getColumn(0).getInt64()))
                        tell(QString("chat %1 is stored in %2 of slot %3").arg(row.getColumn(0).getInt64()).arg(table).arg(slot));
                }
            }
            // Unsent messages have negative ids, and those in a slot's database must be by the
            // person of that slot.
            SQLite::Statement unsent(database, "SELECT count(*) FROM db_messages WHERE id < 0 AND user_id <> ?");
            unsent.bind(1, int64_t(m_people[slot]));
            if (unsent.executeStep() && unsent.getColumn(0).getInt() > 0)
                tell(QString("somebody else's unsent messages are stored for slot %1").arg(slot));
            const AccountPrefs stored(m_machine->client.preferences, AccountScope(slot));
            for (const char *key : {"pinned_chat_ids", "hidden_chat_ids", "voice_blocked_chat_ids"}) {
                // These lists hold chat ids as text, and a list that was never stored counts as
                // empty.
                for (const QString &chat : stored.getStringList(key).value_or(QStringList())) {
                    if (!isIn(m_people[slot], chat.toLongLong()))
                        tell(QString("%1 of slot %2 names chat %3").arg(key).arg(slot).arg(chat));
                }
            }
        }
    }

    std::mt19937 m_random;
    standin::Service m_service;
    // Built from m_service, so it has to be declared after it. m_machine comes later still and is
    // therefore destroyed before both.
    PassingTime m_time{m_service};
    QList<standin::Id> m_people;                    // by slot
    standin::Id m_clara = 0;
    QList<standin::Id> m_chats;
    std::unique_ptr<SharedMachine> m_machine;
    QString m_file;
    standin::Rule *m_mishap = nullptr;
    int m_written = 0;
    int m_switches = 0;
    // What the two have sent, by text or with a file; Clara's texts are not in here.
    QStringList m_expected;
    // The user last seen with each device id.
    QHash<QByteArray, standin::Id> m_devices;
    QStringList m_found;
};
