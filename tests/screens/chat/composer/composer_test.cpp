#include "kit/emoji_host.h"
#include "kit/manual_clock.h"
#include "kit/test_providers.h"
#include "kit/window/stage.h"
#include "providers/chat/chat_settings_provider.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_store.h"
#include "screens/chat/composer/composer.h"
#include "screens/media/media_image_provider.h"
#include "service/world/world.h"

using namespace std::chrono_literals;

namespace {

EmojiStatus party()
{
    EmojiStatus emoji;
    emoji.id = 7;
    emoji.emoji = "🎉";
    emoji.thumbUrl = appleEmojiUrl("👍");
    return emoji;
}

// Anna writes to Boris.
struct Writer
{
    Writer()
    {
        service.start();
        anna.emplace(service, annaId);
        anna->open();
        begin();
    }
    void begin() { composer.emplace(anna->chats(), anna->engine->api, limiter, toast, chat); }
    MessagePtr last() { return anna->chats().messages().getMessages(chat).last(); }
    // Answers it once the service has taken it and tells of its chat, which is listed only with its first message.
    MessagePtr send(const QString &text)
    {
        composer->setText(text);
        composer->send();
        const QString channel = QString("private-chat.%1").arg(chat);
        waitUntil([&] { return last()->id > 0 && service.channels(annaId).contains(channel); });
        return last();
    }
    standin::Message known(const MessagePtr &message)       // as the service has it
    {
        return service.with([&](standin::World &world) { return world.message(message->id); });
    }
    QString shownToast() { return toast.toasts()->last() ? toast.toasts()->last()->value("message").toString() : QString(); }

    standin::Service service;
    const standin::Id annaId = service.addUser("Анна"), boris = service.addUser("Борис");
    const standin::Id chat = service.personalChat(annaId, boris);
    std::optional<TestAccount> anna;
    QTemporaryDir home;
    Preferences preferences{home.filePath("preferences.json")};
    SendLimiter limiter;
    AppToast toast{nullptr};
    std::optional<Composer> composer;                       // before the account, in which it leaves its draft
};

} // namespace

class ComposerTest : public QObject
{
    Q_OBJECT

private slots:
    void anEditRefusedWhileTheChatWasClosedComesBack()
    {
        Writer anna;
        const MessagePtr message = anna.send("one");
        anna.service.on("PATCH", "/v2/messages/*").answer(422);
        anna.service.on("PUT", "/chats/*/messages/*").answer(422);
        anna.composer->setEditMessage(message);
        anna.composer->setText("one, and much more");
        anna.composer->send();
        anna.composer.reset();
        QSignalSpy refusals(&anna.anna->chats(), &ChatProvider::editFailed);
        QVERIFY(waitUntil([&] { return !refusals.isEmpty(); }));
        anna.begin();
        anna.composer->takeBackEdits();
        QCOMPARE(anna.composer->text(), "one, and much more");
        QVERIFY(anna.composer->banner().isEdit && !anna.shownToast().isEmpty());
        anna.composer->cancelEdit();
        anna.composer->takeBackEdits();                     // told once
        QVERIFY(anna.composer->text().isEmpty());
    }

    void sendsTenInHalfAMinute()
    {
        ManualClock clock;
        SendLimiter limiter;
        for (int i = 0; i < 10; ++i)
            QVERIFY(limiter.takeSend());
        clock.advance(30999ms);
        QVERIFY(!limiter.takeSend());
        QCOMPARE(limiter.secondsLeft(), 299);

        QSignalSpy changes(&limiter, &SendLimiter::changed);
        clock.advance(1s);
        QCOMPARE(changes.size(), 1);
        QCOMPARE(limiter.secondsLeft(), 298);
        clock.advance(298999ms);
        QVERIFY(!limiter.takeSend());
        clock.advance(1ms);
        QVERIFY(!limiter.isBlocked());
        QVERIFY(limiter.takeSend());
        changes.clear();
        clock.advance(10s);
        QVERIFY(changes.size() <= 1);                       // the countdown has ended

        for (int i = 0; i < 9; ++i)
            QVERIFY(limiter.takeSend());
        clock.advance(21s);                                 // one falls out of the half minute
        QVERIFY(limiter.takeSend());
        QVERIFY(!limiter.takeSend());
    }

    void sendsAnswersWithCustomEmoji()
    {
        Writer anna;
        const MessagePtr first = anna.send("  привет\n");
        QCOMPARE(first->text, "привет");
        QVERIFY(!first->meta || !first->meta->contains("custom_emoji"));
        QVERIFY(anna.composer->isHeld());
        QCOMPARE(anna.composer->text(), "");

        anna.composer->setReplyTo(first);
        QCOMPARE(anna.composer->banner().title, "В ответ Анна");
        QCOMPARE(anna.composer->banner().preview.label, "привет");
        anna.composer->insertCustomEmoji(party());
        const MessagePtr answer = anna.send("ура :ce7: :ce8:");
        QCOMPARE(answer->text, "ура 🎉 :ce8:");
        QCOMPARE(answer->replyToId, first->id);
        QCOMPARE(customEmojiEntities(answer->meta).value(0).emoji, party());
        QVERIFY(!anna.composer->banner().isShown);

        QCOMPARE(anna.send(":ce7:")->text, ":ce7:");        // each message begins without known emoji
        QCOMPARE(anna.shownToast(), "Эмодзи не распознаны — отправлю как текст");
    }

    void sendsTextsThatMove()
    {
        Writer anna;
        anna.composer->sendWithEffect("slam");
        QCOMPARE(anna.shownToast(), "Сначала напиши текст");
        while (anna.limiter.takeSend()) { }                 // which these don't mind

        const auto sendWithEffect = [&](const QString &text) {
            anna.composer->setText(text);
            anna.composer->sendWithEffect("slam");
            waitUntil([&] { return anna.last()->id > 0; });
            return anna.last();
        };
        const MessagePtr first = sendWithEffect(" привет ");
        QCOMPARE(first->text, "привет");
        QCOMPARE(first->meta->value("effect").toString(), "slam");
        QCOMPARE(anna.composer->text(), "");

        anna.composer->setReplyTo(first);
        anna.composer->insertCustomEmoji(party());
        const MessagePtr answer = sendWithEffect("ура :ce7:");
        QCOMPARE(answer->text, "ура 🎉");
        QCOMPARE(customEmojiEntities(answer->meta).value(0).emoji, party());
        QCOMPARE(answer->replyToId, first->id);
        QVERIFY(!anna.composer->banner().isShown);

        anna.composer->setEditMessage(first);               // becomes another message
        QCOMPARE(sendWithEffect("привет!")->text, "привет!");
        QCOMPARE(anna.known(first).text, "привет");
        QVERIFY(!anna.composer->banner().isShown);
    }

    void sendsNothingButWhiteSpace()
    {
        Writer anna;
        const qsizetype before = anna.anna->texts(anna.chat).size();
        for (int i = 0; i < 20; ++i) {
            anna.composer->setText(" \n ");
            anna.composer->send();
        }
        QCOMPARE(anna.anna->texts(anna.chat).size(), before);
        QVERIFY(anna.limiter.takeSend());
    }

    void changesMessages()
    {
        Writer anna;
        anna.composer->insertCustomEmoji(party());
        const MessagePtr message = anna.send("a :ce7:");
        const MessagePtr other = anna.send("b");

        anna.composer->setText("half a thought");
        anna.composer->setEditMessage(message);
        QCOMPARE(anna.composer->text(), "a :ce7:");
        anna.composer->setReplyTo(other);
        QVERIFY(anna.composer->banner().isEdit);            // the answer waits
        anna.composer->setEditMessage(other);
        anna.composer->send();                              // nothing has changed
        QVERIFY(!anna.composer->banner().isEdit);
        QCOMPARE(anna.composer->text(), "half a thought");
        QCOMPARE(anna.composer->replyTo(), other);
        QCOMPARE(anna.known(message).editedAt, QDateTime());

        // Its custom emoji goes with its place in the text, also for the service.
        anna.composer->setEditMessage(message);
        anna.composer->setText("a b");
        anna.composer->send();
        QTRY_COMPARE(anna.known(message).text, "a b");
        QVERIFY(anna.known(message).meta.value("custom_emoji").toArray().isEmpty());
    }

    void followsWhatItAnswersOrChanges()
    {
        Writer anna;
        const MessagePtr question = anna.send("question"), mistake = anna.send("mistake");
        anna.composer->setReplyTo(question);
        anna.service.call(anna.annaId, "PUT", QString("/chats/%1/messages/%2").arg(anna.chat).arg(question->id), {{"text", "edited"}});
        QTRY_COMPARE(anna.composer->banner().preview.label, "edited");

        anna.composer->setText("half a thought");
        anna.composer->setEditMessage(mistake);
        anna.service.call(anna.annaId, "PUT", QString("/chats/%1/messages/%2").arg(anna.chat).arg(mistake->id), {{"text", "corrected"}});
        QTRY_COMPARE(anna.composer->text(), "corrected");
        anna.composer->setText("what was meant");
        anna.service.call(anna.annaId, "DELETE", QString("/messages/%1?for_all=1").arg(mistake->id));
        QTRY_VERIFY(!anna.composer->banner().isShown);
        QCOMPARE(anna.composer->text(), "what was meant");
        anna.composer->setReplyTo(mistake);                 // from a menu that was open all the while
        QVERIFY(!anna.composer->banner().isShown);
        anna.composer->setEditMessage(mistake);
        QCOMPARE(anna.composer->text(), "what was meant");
        anna.composer->send();
        QCOMPARE(anna.composer->text(), "half a thought");
        QCOMPARE(anna.composer->replyTo()->id, question->id);
    }

    // The chat is left in the middle of an edit, and another one was begun before.
    void anEditStaysAnEdit()
    {
        Writer anna;
        const MessagePtr question = anna.send("question"), one = anna.send("one"), two = anna.send("two");
        anna.composer->setReplyTo(question);
        anna.composer->setText("half an answer");
        anna.composer->setEditMessage(one);
        anna.composer->setText("one more");
        anna.composer->setEditMessage(two);
        anna.composer->setText("two more");
        anna.composer.reset();
        anna.begin();
        QVERIFY(anna.composer->banner().isEdit);
        anna.composer->send();
        QTRY_COMPARE(anna.known(two).text, "two more");
        QCOMPARE(anna.composer->text(), "one more");
        anna.composer.reset();
        anna.service.call(anna.annaId, "DELETE", QString("/messages/%1?for_all=1").arg(one->id));
        QVERIFY(waitUntil([&] { return !anna.anna->chats().memory().getDraft(anna.chat).edited; }));
        anna.begin();
        QCOMPARE(anna.composer->text(), "one more");
        QVERIFY(!anna.composer->banner().isShown);
        anna.composer->send();
        QCOMPARE(anna.composer->text(), "half an answer");
        QCOMPARE(anna.composer->replyTo()->id, question->id);
    }

    void whatWaitedForAnEditComesBackWithoutItsMessage()
    {
        Writer anna;
        const MessagePtr one = anna.send("one");
        anna.composer->setText("half a thought");
        anna.composer->setEditMessage(one);
        anna.composer.reset();
        anna.anna->chats().memory().noteDeleted(anna.chat, one->id);
        anna.begin();
        QCOMPARE(anna.composer->text(), "half a thought");
    }

    void whatWasWrittenForADeletedMessageStays()
    {
        Writer anna;
        const MessagePtr one = anna.send("one"), two = anna.send("two");
        const auto remove = [&](const MessagePtr &message) {
            MessageStore &messages = anna.anna->chats().messages();
            anna.service.call(anna.annaId, "DELETE", QString("/messages/%1?for_all=1").arg(message->id));
            return waitUntil([&] { return messages.isGone(anna.chat, message->id); });
        };
        anna.composer->setEditMessage(one);
        anna.composer->setText("one more");
        anna.composer->setEditMessage(two);
        QVERIFY(remove(one));
        anna.anna->chats().messages().unshield(one->id);    // a minute later
        anna.composer->cancelEdit();
        QCOMPARE(anna.composer->text(), "one more");
        QVERIFY(!anna.composer->banner().isShown);
        anna.composer->setText({});

        standin::Rule &edit = anna.service.on("PATCH", "/v2/messages/*").answer(404).hold();
        const QSignalSpy refusals(&anna.anna->chats(), &ChatProvider::editFailed);
        anna.composer->setEditMessage(two);
        anna.composer->setText("two more");
        anna.composer->send();
        QVERIFY(waitUntil([&] { return edit.waiting() == 1; }) && remove(two));
        edit.release();
        anna.composer.reset();
        QVERIFY(waitUntil([&] { return !refusals.isEmpty(); }));
        anna.anna->chats().messages().unshield(two->id);    // hours later
        anna.begin();
        anna.composer->takeBackEdits();
        QCOMPARE(anna.composer->text(), "two more");
        QVERIFY(!anna.composer->banner().isShown);
    }

    void sendsThePreviewOfAPage()
    {
        ManualClock clock;
        Writer anna;
        anna.composer->setText("see https://example.org :ce7:");
        clock.advance(450ms);
        QTRY_COMPARE(anna.composer->link()->plate().title, "example.org");
        const MessagePtr message = anna.send(anna.composer->text());
        QCOMPARE(anna.known(message).meta["link_preview"].toObject()["url"], "https://example.org");
        QVERIFY(!anna.composer->link()->plate().isShown);
        anna.composer->setEditMessage(message);             // keeps the preview that it has
        clock.advance(450ms);
        QVERIFY(!anna.composer->link()->plate().isShown);
    }

    // A draft keeps its custom emoji, though only ordinary ones stand in its text.
    void leavesADraft()
    {
        Writer anna;
        anna.composer->insertCustomEmoji(party());
        anna.composer->setText("скоро :ce7:");
        anna.composer.reset();
        QCOMPARE(anna.anna->chats().memory().getDraft(anna.chat).text, "скоро 🎉");
        anna.begin();
        QCOMPARE(anna.composer->text(), "скоро :ce7:");
        QCOMPARE(anna.composer->encodedText().entities.size(), 1);
        anna.composer->sendWithEffect("slam");              // the chat may be opened a second time, on top
        QCOMPARE(anna.anna->chats().memory().getDraft(anna.chat).text, "");
    }

    void looks_data()
    {
        QTest::addColumn<bool>("isDark");
        QTest::addColumn<QString>("language");
        QTest::newRow("light") << false << "ru";
        QTest::newRow("dark") << true << "en";
    }

    void looks()
    {
        QFETCH(bool, isDark);
        QFETCH(QString, language);
        Writer anna;
        EmojiHost host("😀👨‍👩‍👧👍🎉");
        TestProviders providers(*anna.anna);
        ChatSettingsProvider &settings = providers.all.chatSettings;
        Stage stage("Item { property var composer; anchors.fill: parent; objectName: 'place'\n"
                    "Loader { id: loader; anchors { left: parent.left; right: parent.right; bottom: parent.bottom }\n"
                    "active: parent.composer !== undefined; sourceComponent: ComposerRow { objectName: 'row'; composer: loader.parent.composer; pasting: null } } }",
                    {420, 500}, [&](QQmlEngine &engine) {
            engine.addImageProvider("media", new MediaImageProvider(host.cache));
            engineObject<ThemeProvider>(&engine)->setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
            engineObject<LocaleProvider>(&engine)->setLocale(language);
            setEngineObject(engine, providers.all);
        });
        const auto picture = [&](const QString &name) {
            pass(450);
            stage.driver.picture("composer_" + name + (isDark ? "_dark" : ""));
        };
        Composer &composer = *anna.composer;
        stage.driver.item("place").setProperty("composer", QVariant::fromValue(&composer));
        QQuickItem &row = stage.driver.item("row");
        picture("empty");
        QCOMPARE(row.height(), 60);

        // Enter sends, with Shift it breaks the line; the box grows with the lines, to a quarter of the window.
        stage.driver.item("composerInput").forceActiveFocus();
        stage.driver.press(Qt::Key_Return);
        QCOMPARE(composer.text(), "");
        stage.driver.type("Привет ");
        composer.insertionWanted("😀, едем всей семьёй 👨‍👩‍👧");
        stage.driver.press(Qt::Key_Return, Qt::ShiftModifier);
        composer.insertCustomEmoji(party());
        stage.driver.type(" завтра!");
        picture("lines");
        QCOMPARE(composer.text(), "Привет 😀, едем всей семьёй 👨‍👩‍👧\n:ce7: завтра!");
        const qreal lines = row.height();
        QVERIFY(lines > 60);
        stage.driver.press(Qt::Key_Return);
        pass(100);
        QCOMPARE(row.height(), lines);                      // held until the message has its place
        QTRY_COMPARE(row.height(), 60);
        QCOMPARE(anna.last()->text, "Привет 😀, едем всей семьёй 👨‍👩‍👧\n🎉 завтра!");

        composer.setReplyTo(anna.last());
        settings.setSendOnEnter(false);
        composer.setText(QString("long text\n").repeated(20));
        picture("reply");
        QCOMPARE(row.height(), 500 / 4 + 44 + 14);
        composer.setText("Смотри: https://example.org");
        stage.driver.item("closePageButton");
        picture("page");
        QCOMPARE(row.height(), 46 + 2 * 44 + 14);
        const QPointF cross = stage.driver.placeOf("closePageButton");
        stage.driver.clickAt(cross);
        pass(250);                                          // the other strip's cross lies there by now
        stage.driver.clickAgainAt(cross);
        QVERIFY(!composer.link()->plate().isShown && composer.banner().isShown);
        composer.setText(QString("long text\n").repeated(20));
        stage.driver.click("closeBannerButton");
        composer.setText("");
        while (composer.takeSend()) {}
        picture("limit");
        stage.driver.click("gotItButton");
        picture("blocked");
        QCOMPARE(stage.driver.item("blockedText").property("text").toString().section(' ', 0, 0), isDark ? "Blocked" : "Заблокировано");
    }
};

QTEST_MAIN(ComposerTest)
#include "composer_test.moc"
