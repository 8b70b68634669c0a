/*
 * Feeds hand-made versions of a chat into DisplayedMessages and checks which messages it then
 * shows, which rows glide or appear, and when a new version has to wait. A test passes a list to
 * sync() together with MergeFacts, which carry the scroll state and what is known of deletions and
 * sent messages; the outcome and messages() tell what became of it. Times come from a manual
 * clock, and m_temps ties real ids to temporary ones through a callback in the facts. init()
 * rebuilds this state before every test row, so rows don't depend on each other.
 */
#include "screens/chat/list/displayed_messages.h"

#include "kit/manual_clock.h"

#include <QTest>

using namespace std::chrono_literals;
using Ids = QList<qint64>;

namespace {
constexpr qint64 me = 1, other = 2;

// A negative id makes an own message that is still being sent. The time follows from the size of
// the id: 5 lies 99,995 ms before now, -50 lies 99,950 ms before now. So -30 and its confirmed
// copy 30 have the same time, and ids must stay below 100'000 to lie in the past.
MessagePtr message(qint64 id, qint64 userId = other, const QString &text = {}, const QString &group = {})
{
    Message made;
    made.id = id;
    made.userId = userId;
    made.text = text;
    made.mediaGroupId = group;
    made.status = id < 0 ? MessageStatus::sending : MessageStatus::sent;
    made.createdAt = Clock::current().now().addMSecs(std::abs(id) - 100'000);      // in the order of their ids
    return std::make_shared<const Message>(made);
}

// Both ends are included. Every call makes new objects, so two calls with the same range give
// equal messages behind different pointers, which several tests rely on.
MessageList others(qint64 first, qint64 last)
{
    MessageList list;
    for (qint64 id = first; id <= last; ++id)
        list.append(message(id));
    return list;
}

Ids idsOf(const MessageList &messages)
{
    Ids ids;
    for (const MessagePtr &message : messages)
        ids.append(message->id);
    return ids;
}

// Messages in a list are shared and const, so a change needs a copy; the original stays as it was
// for the comparison afterwards.
Message changed(const MessagePtr &message, const std::function<void(Message &)> &change)
{
    Message copy = *message;
    change(copy);
    return copy;
}
}

class DisplayedMessagesTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        // The old clock has to go first: a plain assignment would construct the new one while the
        // old one still lives, and run the old destructor after that.
        m_clock.reset();
        m_clock = std::make_unique<ManualClock>();
        m_list = std::make_unique<DisplayedMessages>();
        m_facts = {};
        m_facts.myUserId = me;
        // Looks into m_temps only when it is called, so a test can add pairs after this point. An
        // id without a pair gives 0, which means no temporary id.
        m_facts.tempIdForReal = [this](qint64 id) { return m_temps.value(id); };
        m_temps.clear();
    }

    void firstVersionIsNotNew()
    {
        const auto outcome = m_list->sync(others(1, 5), m_facts);
        QVERIFY(outcome.isChanged && outcome.reveals && outcome.gliding.isEmpty());
        QVERIFY(!m_list->takeAppear(5));
        QCOMPARE(outcome.newestSeen, m_list->messages().constLast()->createdAt);
        // The second list has the same content in other objects, so sync() has to compare what the
        // messages say and not their pointers.
        QVERIFY(!m_list->sync(others(1, 5), m_facts).isChanged);
    }

    void redrawsForWhatIsSeen_data()
    {
        using Change = std::function<void(Message &)>;
        QTest::addColumn<Change>("change");
        QTest::addColumn<bool>("isSeen");
        const auto row = [](const char *name, const Change &change, bool isSeen) { QTest::newRow(name) << change << isSeen; };
        row("text", [](Message &m) { m.text = "new"; }, true);
        row("status", [](Message &m) { m.status = MessageStatus::read; }, true);
        row("edit", [](Message &m) { m.editedAt = m.createdAt; }, true);
        row("reaction", [](Message &m) { m.reactions.append({"👍", 5}); }, true);
        row("own mark on a reaction", [](Message &m) { m.reactions[0].reacted = true; }, true);
        row("author's name", [](Message &m) { m.user = User{.id = other, .name = "new"}; }, true);
        row("answer given", [](Message &m) { m.meta = QJsonObject{{"answered", "yes"}}; }, true);
        row("count of a reaction", [](Message &m) { m.reactions[0].count = 7; }, false);
        row("other meta", [](Message &m) { m.meta = QJsonObject{{"x", 1}}; }, false);
    }

    void redrawsForWhatIsSeen()
    {
        QFETCH(const std::function<void(Message &)>, change);
        QFETCH(const bool, isSeen);
        // The message starts with one reaction because some of the changes write to reactions[0].
        const Message plain = changed(message(2), [](Message &m) { m.reactions = {{"🔥", 0, {}, {}, 1}}; });
        const MessageList before{message(1), std::make_shared<const Message>(plain)};
        m_list->sync(before, m_facts);
        MessageList after = before;
        after[1] = std::make_shared<const Message>(changed(before[1], change));
        after[0] = message(1);
        QCOMPARE(m_list->sync(after, m_facts).isChanged, isSeen);
        QCOMPARE(m_list->messages()[0], before[0]);             // an equal copy is not drawn anew
        // This compares pointers. After a change that can't be seen, the list goes on holding the
        // old object, so the new count or meta is not in messages() either.
        QCOMPARE(m_list->messages()[1] == before[1], !isSeen);
    }

    void ownMessageMayVanishForAWhile_data()
    {
        QTest::addColumn<std::function<void()>>("event");
        QTest::addColumn<Ids>("shown");
        const auto row = [](const char *name, const std::function<void()> &event, const Ids &shown) { QTest::newRow(name) << event << shown; };
        // The own message -50 is missing from the next version but stays, and keeps its place by
        // time between 2 and 60.
        row("for moments", [] {}, {1, 2, -50, 60});
        row("deleted", [this] { m_facts.isRecentlyDeleted = [](qint64 id) { return id == -50; }; }, {1, 2, 60});
        row("hidden here", [this] { m_list->removeLocally(-50); }, {1, 2, 60});
        row("deleted, may be undone", [this] { m_facts.pendingDeletion = {-50}; }, {1, 2, 60});
        // Message 60 is the confirmed copy of -50, so the pending deletion of the temporary id has
        // to hide the real one as well.
        row("sent since then", [this] { m_facts.pendingDeletion = {-50}; m_temps.insert(60, -50); }, {1, 2});
        row("its copy is there", [this] { m_temps.insert(60, -50); }, {1, 2, 60});
        row("for good", [this] { m_clock->advance(30s); }, {1, 2, 60});
        // The limit is reached at exactly 30 s. It can't be counted from the creation of the
        // message, which already lies 99,950 ms back at the first sync.
        row("nearly for good", [this] { m_clock->advance(29999ms); }, {1, 2, -50, 60});
    }

    void ownMessageMayVanishForAWhile()
    {
        QFETCH(const std::function<void()>, event);
        QFETCH(const Ids, shown);
        m_list->sync({message(1), message(2), message(3), message(-50, me)}, m_facts);
        const MessageList next{message(1), message(2), message(60)};    // somebody else's message 3 is simply gone
        event();
        m_list->sync(next, m_facts);
        QCOMPARE(idsOf(m_list->messages()), shown);
    }

    void emptyVersionEmptiesTheList()
    {
        m_list->sync({message(1), message(-50, me)}, m_facts);
        // An own message that is missing is normally kept for a while, but not when the whole
        // version is empty.
        QVERIFY(m_list->sync({}, m_facts).isChanged);
        QVERIFY(m_list->messages().isEmpty());
    }

    void glidesAtTheNewestEnd_data()
    {
        QTest::addColumn<MessageList>("before");
        QTest::addColumn<MessageList>("after");
        QTest::addColumn<std::function<void()>>("facts");
        QTest::addColumn<Ids>("gliding");
        // Qt Test calls a _data function before the init() of its rows, and message() needs a
        // current clock, so this function has its own.
        ManualClock clock;
        const MessageList old = others(1, 20);
        // The facts come last here so that they can be left out, but the columns take them before
        // the gliding ids. They are run between the two syncs and so apply to the second one only.
        const auto row = [](const char *name, const MessageList &before, const MessageList &after, const Ids &gliding,
                            const std::function<void()> &facts = [] {}) { QTest::newRow(name) << before << after << facts << gliding; };
        const MessagePtr sent = message(-30, me), confirmed = message(30, me);

        row("one", old, old + others(21, 21), {21});
        row("ten", old, old + others(21, 30), {21, 22, 23, 24, 25, 26, 27, 28, 29, 30});
        // Ten new messages still glide together; with eleven none does, not even the last ones.
        row("eleven", old, old + others(21, 31), {});
        row("the window lost its oldest", old, others(5, 21), {21});
        // Message 40 is new but stands before 19, which was there already, so it is not at the
        // newest end.
        row("one in between", others(1, 19), others(1, 18) + others(40, 40) + others(19, 19), {});
        row("one with a confirmed copy", old + MessageList{sent}, old + MessageList{confirmed} + others(31, 31), {31},
            [this] { m_temps.insert(30, -30); });
        row("only a confirmed copy", old + MessageList{sent}, old + MessageList{confirmed}, {}, [this] { m_temps.insert(30, -30); });
        // Unlike in the rows above, -30 was not on the screen, so 30 has no bubble to take over.
        // Then nothing glides, not even 31 behind it.
        row("a copy of what was never shown", old, old + MessageList{confirmed} + others(31, 31), {}, [this] { m_temps.insert(30, -30); });
        // Message 4 joins the album "a" that message 3 has begun, so it does not glide as a
        // message of its own.
        row("of the album before", others(1, 2) + MessageList{message(3, other, {}, "a")},
            others(1, 2) + MessageList{message(3, other, {}, "a"), message(4, other, {}, "a")}, {});
        row("scrolled up", old, old + others(21, 21), {}, [this] { m_facts.offset = 50; });
        row("scrolled up a little", old, old + others(21, 21), {21}, [this] { m_facts.offset = 49; });
        // An offset of 500 alone would be far past the limit of 50, but isTakingIn lifts it.
        row("on the way down", old, old + others(21, 21), {21}, [this] { m_facts.offset = 500; m_facts.isTakingIn = true; });
        row("dragged", old, old + others(21, 21), {}, [this] { m_facts.isDragged = true; });
        row("coasting", old, old + others(21, 21), {}, [this] { m_facts.isCoasting = true; });
        row("own, coasting", old, old + MessageList{sent}, {-30}, [this] { m_facts.isCoasting = true; });
    }

    void glidesAtTheNewestEnd()
    {
        QFETCH(const MessageList, before);
        QFETCH(const MessageList, after);
        QFETCH(const std::function<void()>, facts);
        QFETCH(const Ids, gliding);
        m_list->sync(before, m_facts);
        facts();
        const auto outcome = m_list->sync(after, m_facts);
        QCOMPARE(outcome.gliding, gliding);
        QCOMPARE(outcome.opensGlideWindow, !gliding.isEmpty());
        for (const qint64 id : gliding) {
            QVERIFY(m_list->isGliding(id));
            QVERIFY(!m_list->takeAppear(id));
            // Only an own message that is still being sent, with its negative id, has a send
            // flight; messages that have come in just glide.
            QCOMPARE(m_list->takeSendFlight(id), id < 0);
        }
        m_list->closeGlideWindow();
        QVERIFY(gliding.isEmpty() || !m_list->isGliding(gliding.constFirst()));
    }

    void appearsWhatDoesNotGlide()
    {
        m_list->sync(others(1, 5), m_facts);
        m_facts.offset = 100;
        // The offset of 100 rules out gliding, so the twelve new messages are marked to appear
        // instead. takeAppear() uses the mark up, so a second call for the same id gives false.
        m_list->sync(others(1, 17), m_facts);
        for (qint64 id = 6; id <= 17; ++id)
            QVERIFY(m_list->takeAppear(id));
        QVERIFY(!m_list->takeAppear(17));                       // once

        MessageList many = others(1, 17);
        // Without the change these would be almost 100 s old like the others; now they lie 18 to
        // 40 ms after the current time. The own message added below lies 1 s before it.
        for (qint64 id = 18; id <= 40; ++id)
            many.append(std::make_shared<const Message>(changed(message(id), [](Message &m) { m.createdAt = Clock::current().now().addMSecs(m.id); })));
        many.append(message(-99'000, me));
        m_list->sync(many, m_facts);
        Ids marked;
        for (const MessagePtr &message : many) {
            if (m_list->takeAppear(message->id))
                marked.append(message->id);
        }
        // Of 24 new messages only the last four are marked, while the twelve above were all
        // marked.
        QCOMPARE(marked, Ids({38, 39, 40, -99'000}));
    }

    void confirmedCopyContinuesTheBubble()
    {
        const MessagePtr sent = std::make_shared<const Message>(changed(message(-9, me), [](Message &m) { m.meta = QJsonObject{{"client_op_id", "op"}}; }));
        m_list->sync({message(1), sent}, m_facts);
        Message confirmed = changed(sent, [](Message &m) { m.id = 9; m.status = MessageStatus::sent; });
        m_facts.offset = 100;
        m_list->sync({message(1), std::make_shared<const Message>(confirmed)}, m_facts);
        // m_temps is still empty here, so the shared client_op_id alone leads from 9 back to -9.
        // Without the meta there is no link until m_temps supplies one.
        QCOMPARE(m_list->formerId(confirmed, m_facts), -9);             // by its operation
        confirmed.meta.reset();
        QCOMPARE(m_list->formerId(confirmed, m_facts), 0);
        m_temps.insert(9, -9);
        QCOMPARE(m_list->formerId(confirmed, m_facts), -9);
    }

    void waitsWhileTheScreenIsHeld()
    {
        m_facts.isHeld = true;
        QVERIFY(m_list->sync(others(1, 3), m_facts).isChanged);         // an empty screen takes what comes
        QVERIFY(!m_list->sync(others(1, 4), m_facts).isChanged);
        QVERIFY(!m_list->sync(others(1, 5), m_facts).isChanged);
        // Asking for the release is not enough while the facts still say that the screen is held;
        // the waiting version stays where it is.
        QVERIFY(!m_list->release(m_facts).isChanged);
        m_facts.isHeld = false;
        QVERIFY(m_list->release(m_facts).isChanged);
        // Two versions came in the meantime, and the later one, with five messages, is what gets
        // shown.
        QCOMPARE(m_list->messages().size(), 5);
        QVERIFY(!m_list->release(m_facts).isChanged);
    }

    void newVersionsWaitWhileAnOldMessageIsShown()
    {
        m_list->sync(others(500, 510), m_facts);
        m_list->enterAnchor(50, others(40, 60));
        QVERIFY(!m_list->sync(others(500, 511), m_facts).isChanged);
        // A second anchor replaces the messages of the first, so 40 to 54 are gone. The flag of
        // extendAnchor() says whether the page goes before the older end (true) or after the newer
        // one (false).
        m_list->enterAnchor(70, others(60, 80));
        m_list->extendAnchor(others(81, 85), false);
        m_list->extendAnchor(others(55, 59), true);
        QCOMPARE(idsOf(m_list->messages()), idsOf(others(55, 85)));
        QVERIFY(!m_list->reachesParked());
        // These messages overlap the waiting version 500 to 511, so the way back to the newest
        // ones is closed.
        m_list->extendAnchor(others(505, 511), false);
        QVERIFY(m_list->reachesParked());
        m_list->exitAnchor();
        QCOMPARE(idsOf(m_list->messages()), idsOf(others(500, 511)));
        // Message 511 came while the anchor was shown and was taken over by exitAnchor(), so only
        // 512 counts as new and glides.
        QVERIFY(m_list->sync(others(500, 512), m_facts).gliding == Ids{512});
    }

    void keepsUpWithWhatIsDoneToOldMessages()
    {
        m_list->sync(others(500, 510), m_facts);
        m_list->enterAnchor(50, others(40, 60));
        QVERIFY(!m_list->refreshAnchor(others(40, 50), m_facts));
        QVERIFY(m_list->refreshAnchor({message(45, other, QStringLiteral("edited"))}, m_facts));
        QCOMPARE(m_list->messages()[5]->text, "edited");
        m_facts.isRecentlyDeleted = [](qint64 id) { return id == 46; };
        QVERIFY(m_list->refreshAnchor({}, m_facts));
        QCOMPARE(idsOf(m_list->messages()), idsOf(others(40, 45) + others(47, 60)));
        m_facts.isRecentlyDeleted = [](qint64) { return false; };
        // That 46 no longer counts as deleted does not bring it back by itself; the message has to
        // be handed in again, and then returns to its place between 45 and 47.
        QVERIFY(!m_list->refreshAnchor({}, m_facts));
        QVERIFY(m_list->refreshAnchor({message(46)}, m_facts));         // the service has refused
        QCOMPARE(idsOf(m_list->messages()), idsOf(others(40, 60)));

        m_list->extendAnchor({message(-99'000, me)}, false);
        m_temps.insert(61, -99'000);
        QVERIFY(m_list->refreshAnchor({message(61, me)}, m_facts));     // it has been sent
        // Message 61 is already there in place of -99'000, so this page may add only 62.
        m_list->extendAnchor(others(61, 62), false);                    // asked for before that
        QCOMPARE(idsOf(m_list->messages()), idsOf(others(40, 62)));

        m_list->extendAnchor({message(-99'500, me)}, false);
        m_temps.insert(63, -99'500);
        m_list->extendAnchor({message(63, me)}, false);                 // its confirmed copy has come as a new one
        // However the temporary message and its copy stood side by side before, this leaves 63
        // once and -99'500 not at all, and the next refresh finds nothing more to do.
        QVERIFY(m_list->refreshAnchor({message(63, me)}, m_facts));
        QVERIFY(!m_list->refreshAnchor({}, m_facts));
        QCOMPARE(idsOf(m_list->messages()), idsOf(others(40, 63)));
    }

    void fillsInReplies()
    {
        m_list->sync({message(7, other, "seven")}, m_facts);
        const auto reply = [](qint64 id, qint64 to) {
            return std::make_shared<const Message>(changed(message(id), [to](Message &m) { m.replyToId = to; }));
        };
        const MessageList answers{message(8, other, "eight"), reply(9, 8), reply(10, 7), reply(11, 3)};
        // Message 8 is found in the list handed in, 7 among those on the screen, and 3 in neither,
        // so its reply stays without a quote.
        const MessageList resolved = m_list->withReplies(answers, m_facts);
        QCOMPARE(resolved[1]->replyTo->text, "eight");
        QCOMPARE(resolved[2]->replyTo->text, "seven");
        QVERIFY(!resolved[3]->replyTo);
        m_list->sync(resolved, m_facts);
        m_facts.isRecentlyDeleted = [](qint64 id) { return id == 7; };
        // Starts again from the answers without quotes. With 7 deleted, message 10 loses its
        // quote, and that loss counts as a visible change.
        QVERIFY(m_list->sync(m_list->withReplies(answers, m_facts), m_facts).isChanged);
        QVERIFY(!m_list->messages()[2]->replyTo);
    }

private:
    // Declared before the list so that it is destroyed after it.
    std::unique_ptr<ManualClock> m_clock;
    std::unique_ptr<DisplayedMessages> m_list;
    MergeFacts m_facts;
    QHash<qint64, qint64> m_temps;
};

QTEST_GUILESS_MAIN(DisplayedMessagesTest)
#include "displayed_messages_test.moc"
