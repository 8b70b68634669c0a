/*
 * Exercises the conversation list in a window, from opening and paging to jumps, deletions and day
 * labels. A test that needs a list builds its own ConversationStage, changes the database, the
 * message store or the service behind it, and looks at what the list has loaded and where its rows
 * lie. Offset 0 is the newest end and larger offsets lead to older messages. Delays are passed
 * with clock.advance, while the QTRY checks wait for work that finishes on the event loop, so many
 * steps need both.
 */
#include "conversation_stage.h"
#include "database/database_service.h"
#include "providers/chat/messages/message_store.h"
#include "screens/chat/list/day_label.h"
#include "services/sync/event_sync.h"

using namespace std::chrono_literals;

namespace {
// Measured from the top of the view; a default null rectangle, which sees() takes for no row,
// would come out as 0.
qreal middleOf(ConversationStage &chat, qint64 id) { return chat.view().rowRect(id).center().y(); }
}

// Qt Test runs the private slots as tests and calls a slot ending in _data first, to fill the rows
// for the test of the same name. Ids made by the stage run from 1, the oldest, to the number asked
// for.
class ConversationListTest : public QObject
{
    Q_OBJECT

private slots:
    void saysWhyThereIsNothing()
    {
        ConversationStage chat(0);
        QCOMPARE(chat.list->content(), ConversationList::NoConnection);
        // An empty chat reads as NoConnection until the store says that it is loading. The flag is
        // set before notify, so that whoever is told finds it there.
        chat.given.client->chats().messages().setLoadingMessages(chat.given.chat, true);
        chat.given.client->chats().notify();
        QTRY_COMPARE(chat.list->content(), ConversationList::Loading);
        chat.stage.driver.picture("conversation-loading");
    }

    void saysThatItLoadsWhenTheJumpOnOpeningTakesTooLong()
    {
        ConversationStage chat(0, true);
        chat.given.client->chats().messages().setLoadingMessages(chat.given.chat, true);
        // A wait of 50 ms leaves the content at Messages although the store is loading; the notice
        // comes once 2500 ms have gone by on the stage's clock.
        pass(50);
        QCOMPARE(chat.list->content(), ConversationList::Messages);
        chat.clock.advance(2500ms);
        QCOMPARE(chat.list->content(), ConversationList::Loading);
    }

    // What it is still reading comes when it is gone.
    void closesWhileItReadsAgain()
    {
        // There is no check at the end: the test holds if a read that outlives the list does not
        // touch it. A block of the same size filled with 0xA5 makes a late access meet nonsense
        // instead of an intact object, if the allocator hands out the same memory. The block has
        // to live through the wait.
        ConversationStage chat(3000);
        QTRY_VERIFY(chat.sees(3000));
        resultOf(chat.list->scrollToMessage(40));
        QCOMPARE(chat.list->displayed().anchorMessageId(), 40);
        chat.list->merge();                                     // as each new message does
        chat.close();
        const std::vector<char> next(sizeof(ConversationList), char(0xA5));      // takes its place in memory
        pass(300);
    }

    void pagesOlderMessagesIn()
    {
        ConversationStage chat(1200);
        QTRY_VERIFY(chat.sees(1200));
        // The first page is the newest 500 of 1200, ids 701 to 1200. At the far end another 500
        // join them, which makes 201 to 1200.
        QTRY_COMPARE(chat.list->displayed().messages().size(), 500);
        QVERIFY(!chat.list->showsScrollDown());
        chat.stage.driver.picture("conversation-list");

        chat.view().jumpTo(chat.view().maximumOffset());
        QTRY_COMPARE(chat.list->displayed().messages().size(), 1000);
        QVERIFY(chat.list->showsScrollDown());
        // Message 701 was the oldest one before the page came, so seeing it now means that the
        // view kept its place when older rows were added.
        QTRY_VERIFY(chat.sees(701));
        QVERIFY(!chat.shows(1));
        chat.clock.advance(500ms);
        chat.view().jumpTo(chat.view().maximumOffset());
        QTRY_VERIFY(chat.shows(1));
        pass(100);
        chat.stage.driver.picture("conversation-scrolled-up");
        chat.stage.driver.click("scrollDownButton");
        QTRY_COMPARE(chat.view().offset(), 0.0);
        QTRY_VERIFY(!chat.list->showsScrollDown());
    }

    void asksAgainForOlderMessagesThatDidNotCome()
    {
        ConversationStage chat(0);
        // The list is closed while the messages are stored, so that it opens on all 60 at once.
        // They lie a second apart, and the last, 1060, is a second old.
        chat.close();
        QList<Message> stored;
        for (int i = 0; i < 60; ++i)
            stored.append(chat.textMessage(1001 + i, chat.clock.now().addSecs(i - 60), chat.textOf(i)));
        chat.store(stored);
        chat.open();
        QTRY_VERIFY(chat.sees(1060));
        ChatProvider &chats = chat.given.client->chats();
        // Requests for messages now fail with 503, and hasMore, set by hand, tells the list that
        // there is something to ask for.
        chat.given.service.on("GET", "/chats/*/messages").answer(503);
        const auto attempts = [&] { return chat.given.service.requests("GET", "/chats/*/messages").size(); };
        chats.messages().setHasMore(chat.given.chat, true);
        chats.notify();
        pass(50);
        for (int i = 0; i < 2; ++i) {                           // how long the list is, is a guess at first
            chat.view().jumpTo(chat.view().maximumOffset());
            pass(50);
        }
        // The first attempts must be over before they are counted, or a request still under way
        // could pass for the new one.
        QTRY_VERIFY(attempts() > 0 && !chats.messages().isLoadingMore(chat.given.chat));
        chat.clock.advance(500ms);
        pass(50);
        const auto before = attempts();
        chat.view().dragBy(40);                                 // there is no way on
        QTRY_VERIFY(attempts() > before);
    }

    // So does one whose button is pressed again on the way.
    void takesANewMessageInWhileItScrollsToTheEnd_data()
    {
        QTest::addColumn<int>("presses");
        QTest::newRow("one press") << 1;
        QTest::newRow("two") << 2;
    }
    void takesANewMessageInWhileItScrollsToTheEnd()
    {
        QFETCH(int, presses);
        ConversationStage chat(600);
        QTRY_VERIFY(chat.sees(600));
        // Offset 700 is a whole view height from the end, so there is a way to scroll on which the
        // new message can arrive.
        chat.view().jumpTo(700);
        for (int i = 0; i < presses; ++i)
            chat.list->scrollToBottom();
        // The message goes to merge directly and not through the database, so it arrives right
        // after the press, before the event loop runs again.
        chat.list->merge(chat.list->displayed().messages() + shared({chat.textMessage(601, chat.clock.now(), "new")}));
        QVERIFY(chat.list->displayed().isGliding(601));
    }

    void jumpsToAnOldMessageAndBack()
    {
        ConversationStage chat(3000);
        QTRY_VERIFY(chat.sees(3000));
        resultOf(chat.list->scrollToMessage(999'999));          // there is no such message
        QVERIFY(chat.sees(3000));

        resultOf(chat.list->scrollToMessage(40));
        chat.stage.window->grabWindow();
        // The jump centres the row in what the bar at the bottom leaves free: (700 - 64) / 2 =
        // 318, give or take a pixel.
        QVERIFY(std::abs(middleOf(chat, 40) - (700 - 64) / 2) <= 1);
        QVERIFY(chat.list->showsScrollDown());
        QCOMPARE(chat.list->displayed().anchorMessageId(), 40);

        resultOf(chat.list->scrollToMessage(42));               // in sight: no other part of the chat is loaded
        QCOMPARE(chat.list->displayed().anchorMessageId(), 40);
        QTRY_VERIFY(!chat.view().isMoving());

        // While the list is anchored at 40 it holds only a part of the chat around that message,
        // so a new one at the end stays out until scrollToBottom drops the anchor.
        chat.store({chat.textMessage(3001, chat.clock.now(), "new")});
        pass(50);
        QVERIFY(!chat.shows(3001));
        // Looked up anew each time, because an edit may put another message object in the list,
        // and a pointer kept from before would still hold the old text.
        const auto target = [&] { return chat.list->displayed().messages()[chat.list->displayed().indexOf(40)]; };
        chat.store({chat.textMessage(40, target()->createdAt, "edited")});
        QTRY_COMPARE(target()->text, "edited");
        chat.list->scrollToBottom();
        QTRY_VERIFY(chat.sees(3001));
        QCOMPARE(chat.view().offset(), 0.0);
        QVERIFY(!chat.list->showsScrollDown());

        QCoro::Task<> slow = chat.list->scrollToMessage(40);    // the user has given it up before it is there
        chat.list->scrollToBottom();
        // The task is waited for although it was given up: only when it has ended is it certain
        // that it sets no anchor afterwards.
        resultOf(std::move(slow));
        QVERIFY(!chat.list->displayed().anchorMessageId());
    }

    void showsWhatIsDoneWithAMessageThatIsNotStored()
    {
        ConversationStage chat(0);
        // All 61 messages are on the service but only the last is stored, so written[30], with 30
        // on either side, has to come from the service. Its edit and its deletion can't reach the
        // list through the database.
        QList<qint64> written;
        for (int i = 0; i < 61; ++i)
            written.append(chat.given.service.write(chat.given.boris, chat.given.chat, ConversationStage::textOf(i)));
        chat.store({chat.textMessage(written.last(), chat.clock.now(), "new")});
        QTRY_VERIFY(chat.sees(written.last()));
        const qint64 old = written[30];
        resultOf(chat.list->scrollToMessage(old));
        QVERIFY(chat.shows(old));
        chat.given.client->chats().messages().updateMessageInBothCaches(chat.given.chat, old, [](Message message) {
            message.text = "edited";
            return message;
        });
        QTRY_COMPARE(chat.list->displayed().messages()[chat.list->displayed().indexOf(old)]->text, "edited");
        chat.given.client->engine->sync.applier.onMessageDeleted({chat.given.chat, old, true});
        QTRY_VERIFY(!chat.shows(old));
        chat.clock.advance(30s);                                // nobody remembers its deletion
        chat.list->merge();
        pass(50);
        // The neighbour written[29] makes sure that old is missing from a part that is still
        // loaded, and not from an empty list.
        QVERIFY(!chat.shows(old) && chat.shows(written[29]));
    }

    void leavesAnOldMessageWhenTheChatIsCleared()
    {
        // Declared before the stage, and so destroyed after it, because the handler below writes
        // to it for as long as the list lives.
        bool hasLeapt = false;                                  // to the newest, which are gone as well
        ConversationStage chat(3000);
        QTRY_VERIFY(chat.sees(3000));
        resultOf(chat.list->scrollToMessage(40));
        QVERIFY(chat.shows(40));
        chat.list->setPendingDeletion({39});                    // one that was deleted here stays hidden as long as the chat is open
        pass(50);
        // A leap to the newest might last only a moment, so it is caught at each shown signal and
        // not looked for afterwards.
        connect(chat.list.get(), &ConversationList::shown, this, [&] { hasLeapt |= chat.shows(3000); });
        ChatProvider &chats = chat.given.client->chats();
        // The store hears of the clearing before the database is emptied. In between the old
        // messages are still stored, yet the list must already be empty and not fall back on them.
        chats.messages().noteCleared(chat.given.chat, 3000);
        chats.notify();
        QTRY_VERIFY(chat.list->displayed().messages().isEmpty());
        resultOf(chat.given.client->engine->database.deleteMessagesForChat(chat.given.chat));
        QTRY_VERIFY(!chat.list->displayed().anchorMessageId());
        QVERIFY(!hasLeapt);
        chat.store({chat.textMessage(3001, chat.clock.now(), "new")});
        QTRY_VERIFY(chat.sees(3001));
    }

    void growsAroundAnOldMessageUntilItReachesTheNewest()
    {
        ConversationStage chat(400);
        QTRY_VERIFY(chat.sees(400));
        resultOf(chat.list->scrollToMessage(200));
        // A jump reads 40 messages on either side: 200 - 40 = 160 to 200 + 40 = 240, which makes
        // 81.
        QCOMPARE(chat.list->displayed().messages().size(), 81);
        // Steps of 500 are shorter than the view's 700, so the list comes to the edge by scrolling
        // and has a moment to read on. The 400 only keeps a failing test from looping for ever.
        for (int i = 0; i < 400 && !chat.sees(1); ++i) {
            chat.view().jumpTo(chat.view().offset() + 500);
            pass(2);
        }
        QVERIFY(chat.sees(1));
        // A missing anchor is the sign that the loaded part has joined the newest messages.
        for (int i = 0; i < 400 && chat.list->displayed().anchorMessageId(); ++i) {
            chat.view().jumpTo(chat.view().offset() - 500);
            pass(2);
        }
        QVERIFY(!chat.list->displayed().anchorMessageId());
        QTRY_VERIFY(chat.sees(400));
    }

    // The end of what was read around it isn't the newest message any more.
    void leadsFromAnOldMessageToWhatWasWrittenSince()
    {
        ConversationStage chat(400);
        QTRY_VERIFY(chat.sees(400));
        resultOf(chat.list->scrollToMessage(40));
        // Message 365 has 35 stored ones after it, and the one on its way makes 36, fewer than the
        // 40 a jump reads. The part that is read therefore ends with -1000.
        chat.store({chat.textMessage(-1000, chat.clock.now(), "on its way")});
        resultOf(chat.list->scrollToMessage(365));
        QVERIFY(chat.shows(-1000));
        resultOf(chat.given.client->engine->database.deleteMessage(-1000));     // what has taken its place isn't known yet
        // The last message of the loaded part is no longer in the database, and scrolling down
        // still has to find the way to 401.
        chat.store({chat.textMessage(401, chat.clock.now().addSecs(1), "new")});
        pass(50);
        for (int i = 0; i < 100 && chat.list->displayed().anchorMessageId(); ++i) {
            chat.view().jumpTo(chat.view().offset() - 500);
            pass(2);
        }
        QVERIFY(!chat.list->displayed().anchorMessageId());
        QTRY_VERIFY(chat.sees(401));
    }

    void goesOnWhereTheFirstStoredMessageWasDeletedElsewhere()
    {
        ConversationStage chat(0);
        AnnaAndBoris &given = chat.given;
        QList<qint64> written;
        for (int i = 0; i < 30; ++i)
            written.append(given.service.write(given.boris, given.chat, ConversationStage::textOf(i)));
        // The id is taken from another chat, between the 30 messages and the newest, so that it is
        // a real one which the service doesn't have in this chat.
        const qint64 other = given.service.personalChat(given.boris, given.service.addUser("Clara"));
        const qint64 deleted = given.service.write(given.boris, other, "x");        // the service has none such in this chat
        written.append(given.service.write(given.boris, given.chat, "newest"));
        const QDateTime later = QDateTime::currentDateTime().addSecs(60);           // than the service's own
        chat.store({chat.textMessage(deleted, later, "deleted"), chat.textMessage(written.last(), later.addSecs(1), "newest")});
        QTRY_VERIFY(chat.sees(written.last()));
        // What is stored locally begins with deleted, which the service can't find here. Coming
        // from written[10], the list still has to show both the last of the 30 and the newest.
        resultOf(chat.list->scrollToMessage(written[10]));
        QVERIFY(chat.shows(written[29]));
        QVERIFY(chat.shows(written.last()));
    }

    void goesOnFromTheFirstMessagesInAHighWindow()
    {
        ConversationStage chat(400);
        QTRY_VERIFY(chat.sees(400));
        chat.stage.window->resize(1500, 1800);                  // shows the first 41 nearly as a whole
        QTRY_COMPARE(chat.view().height(), 1800.0);
        // Nothing is older than 1, so the jump reads it and the 40 after it. More have to come
        // without any scrolling, as the window leaves little to scroll.
        resultOf(chat.list->scrollToMessage(1));
        QTRY_VERIFY(chat.list->displayed().messages().size() > 41);
        QVERIFY(chat.sees(1));
    }

    void opensWhereItWasLeft()
    {
        ConversationStage chat(600);
        QTRY_VERIFY(chat.sees(600));
        chat.view().jumpTo(6000);
        pass(50);
        const auto rows = chat.view().builtRows();
        const auto seen = std::find_if(rows.begin(), rows.end(), [](const auto &row) { return row.rect.top() > 100; });
        chat.list->savePlace();
        chat.close();
        chat.store({chat.textMessage(601, chat.clock.now(), "meanwhile")});
        chat.open();
        QTRY_VERIFY(chat.list->isRevealed());
        chat.stage.window->grabWindow();
        // Message 601 was added at the newest end meanwhile, so the old offset alone would show
        // the rows shifted. Equal rectangles mean that the place is tied to a message.
        QCOMPARE(chat.view().rowRect(seen->id), seen->rect);
    }

    void staysHiddenUntilTheJumpOnOpeningIsMade()
    {
        ConversationStage chat(3000, true);
        QTRY_VERIFY(chat.shows(3000));
        QVERIFY(!chat.list->isRevealed());
        // The messages are loaded but stay hidden until the jump is made. The task is kept, not
        // waited for, so that the clock can be moved while it runs.
        auto jump = chat.list->jumpThenReveal(70);
        chat.clock.advance(120ms);
        QTRY_VERIFY(chat.sees(70));
        QVERIFY(!chat.list->isRevealed());
        // The reveal comes some time after the row is in place, so the clock goes on in steps of
        // 40 ms, 800 ms at most.
        for (int i = 0; i < 20 && !chat.list->isRevealed(); ++i)
            chat.clock.advance(40ms);
        QVERIFY(chat.list->isRevealed());
        QVERIFY(chat.list->showsScrollDown());
        resultOf(std::move(jump));
    }

    void leavesWhoHasScrolledMeanwhileWhereTheyRead()
    {
        ConversationStage chat(600, true);
        QTRY_VERIFY(chat.sees(600));
        chat.clock.advance(2500ms);                             // the service is slow
        QVERIFY(chat.list->isRevealed());
        chat.view().jumpTo(1000);
        pass(50);
        auto jump = chat.list->jumpThenReveal(70);
        chat.clock.advance(120ms);
        pass(50);
        // Message 70 is older than the first page, which holds 101 to 600, so going there would
        // have set an anchor. None means that the late jump was dropped.
        QVERIFY(!chat.list->displayed().anchorMessageId());
        resultOf(std::move(jump));
    }

    void goesToANotifiedMessageOnlyWhenManyFollow()
    {
        ConversationStage chat(600);
        QTRY_VERIFY(chat.sees(600));
        // After 581 come 19 messages and the list stays at the end; after 580 come 20, which is
        // enough to go there.
        chat.list->settleOnNotifiedMessage(581);
        pass(50);
        QVERIFY(!chat.view().isMoving());
        QCOMPARE(chat.view().offset(), 0.0);
        chat.list->settleOnNotifiedMessage(580);
        QTRY_VERIFY(chat.view().offset() > 100);
    }

    void movesByPages()
    {
        ConversationStage chat(600);
        QTRY_VERIFY(chat.sees(600));
        chat.list->scrollByPage(true);
        QTRY_VERIFY(!chat.view().isMoving());
        // A page is 85 percent of the view's whole height, 0.85 * 700 = 595, with nothing taken
        // off for the bar at the bottom.
        QVERIFY(std::abs(chat.view().offset() - 0.85 * 700) <= 1);
        chat.list->scrollByPage(false);
        QTRY_VERIFY(!chat.view().isMoving());
        QCOMPARE(chat.view().offset(), 0.0);
    }

    void namesTheDayWhileItIsScrolled()
    {
        ConversationStage chat(600);                            // eight messages a day, the newest three hours ago
        QTRY_VERIFY(chat.sees(600));
        QVERIFY(!chat.list->dateBadge()->isVisible());
        chat.view().jumpTo(20);
        QTRY_VERIFY(chat.list->dateBadge()->isVisible());
        QCOMPARE(chat.list->dateBadge()->text(), "Вчера");
        chat.view().jumpTo(15000);
        pass(50);
        QCOMPARE(chat.list->dateBadge()->text(), "Вчера");      // not more often than every 80 ms
        chat.clock.advance(80ms);
        // Once the 80 ms are over, another small move brings the label up to date with rows that
        // are weeks older.
        chat.view().jumpTo(15100);
        QTRY_VERIFY(chat.list->dateBadge()->text().endsWith("2025"));
        pass(200);
        chat.stage.driver.picture("conversation-day-badge");
        chat.clock.advance(1500ms);
        QVERIFY(!chat.list->dateBadge()->isVisible());
    }

    void forgetsWhatHasVanishedForGood()
    {
        ConversationStage chat(20);
        // textMessage writes as Boris, so the author is changed below to make it Anna's own.
        Message own = chat.textMessage(21, chat.clock.now(), "deleted elsewhere");
        own.userId = chat.given.anna;
        chat.store({own});
        QTRY_VERIFY(chat.shows(21));
        // Deleted straight from the database, with no deletion event, the message stays in the
        // list until 30 s have passed on the clock.
        resultOf(chat.given.client->engine->database.deleteMessage(21));
        pass(50);
        QVERIFY(chat.shows(21));
        chat.clock.advance(30s);
        QVERIFY(!chat.shows(21));
    }

    void showsWhatCannotBeStored()
    {
        ConversationStage chat(60);
        QTRY_VERIFY(chat.sees(60));
        MessageStore &messages = chat.given.client->chats().messages();
        const MessageList newest = shared(chat.messages.last(50));
        // The caches get the newest 50, ids 11 to 60. Message 1 is then only in the database and
        // 61 will be only in the caches, so the two checks at the end need a list that joins both.
        messages.setLists(chat.given.chat, newest, newest);
        AccountDatabase &database = chat.given.client->engine->database.database();
        resultOf(database.read([](SQLite::Database &db) { db.exec("PRAGMA query_only = ON"); }));
        messages.addMessageToBothCaches(chat.given.chat, chat.textMessage(61, chat.clock.now(), "new"));
        QTRY_VERIFY(chat.shows(61));
        QVERIFY(chat.shows(1));
    }

    void learnsTheShapesOfTheNewestPictures()
    {
        ConversationStage chat(20);
        const QTemporaryDir folder;
        const QString path = folder.filePath("picture.png");
        QImage(300, 200, QImage::Format_RGB32).save(path);
        // The file is kept under the attachment's path with kolta_media_ in front, which is how
        // a.png in the message leads to it. Its 300 by 200 pixels give 1.5. Nothing is kept for
        // gone.png, so no shape is learnt.
        resultOf(chat.providers->media.putFile({}, path, "kolta_media_a.png", "png"));
        Message message = chat.textMessage(21, chat.clock.now(), {});
        message.attachments = {{.type = "image", .path = "a.png"}, {.type = "image", .path = "gone.png"}};
        chat.store({message});
        QTRY_COMPARE(chat.providers->all.mediaDims.peek("kolta_media_a.png"), 1.5);
        QVERIFY(!chat.providers->all.mediaDims.peek("kolta_media_gone.png"));
    }

    void dayLabels_data()
    {
        QTest::addColumn<QDateTime>("time");
        QTest::addColumn<QString>("russian");
        QTest::addColumn<QString>("english");
        // At 23:59 the rows show that calendar days count and not spans of 24 hours: late on the
        // 14th is less than a day ago, yet it is Yesterday. The English label also names the row.
        const auto row = [](const QDate &day, const char *russian, const char *english) {
            QTest::newRow(english) << QDateTime(day, QTime(23, 59)) << QString(russian) << QString(english);
        };
        row({2026, 1, 15}, "Сегодня", "Today");
        row({2026, 1, 14}, "Вчера", "Yesterday");
        row({2026, 1, 13}, "Вт", "Tue");
        // Six days back, the 9th, still gets a weekday. Seven days back, the 8th, has the same
        // weekday as today, the 15th, and gets a full date.
        row({2026, 1, 9}, "Пт", "Fri");
        row({2026, 1, 8}, "8 янв 2026", "Jan 8, 2026");
        row({2024, 3, 5}, "5 мар 2024", "Mar 5, 2024");
        row({2026, 1, 18}, "Вс", "Sun");                        // the clock of another
    }

    void dayLabels()
    {
        QFETCH(const QDateTime, time);
        // Not passed to dayLabel, yet needed: while it exists, today is 15 January 2026 for the
        // labels.
        const ManualClock clock;
        const QTemporaryDir folder;
        Preferences preferences(folder.filePath("preferences.json"));
        LocaleProvider locale(preferences);
        const Texts texts(locale);
        QTEST(dayLabel(texts, time), "russian");
        // The same Texts object is used again, so it has to follow a change of locale made after
        // it was built.
        locale.setLocale("en");
        QTEST(dayLabel(texts, time), "english");
    }
};

// The .moc file must come after the class, since moc's code for a Q_OBJECT class in a source file
// needs the full definition above it.
QTEST_MAIN(ConversationListTest)
#include "conversation_list_test.moc"
#include "moc_conversation_stage.cpp"
#include "providers/chat/messages/message_store.h"
