#include "effects/text_effect.h"
#include "providers/chat/chat_settings_provider.h"
#include "providers/chat/messages/message_store.h"
#include "screens/chat/chat_of_two.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/emoji/store_entry.h"
#include "service/domains/emoji.h"
#include "service/domains/stickers.h"
#include "service/samples/sample_chats.h"
#include "service/world/world.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// What a person does with the choosers of emoji and stickers.
class PanelsTest : public QObject, ChatOfTwo
{
    Q_OBJECT

    ChatScreenItem &screen() { return static_cast<ChatScreenItem &>(driver().item(u"chatScreen"_s)); }
    Composer &composer() { return *screen().composer(); }

    void open(const WindowLook &look = {{1100, 760}}) { AnnasWindow::open(m_chat, look); }
    void moveTo(QPointF place) { QTest::mouseMove(m_home->stage.window.get(), place.toPoint()); }
    void hover(const QString &name) { moveTo(driver().placeOf(name)); }
    // An emoji of the picker, by its place in the grid
    void pick(int index)
    {
        QQuickItem &page = driver().item(u"smileysPage"_s);
        const qreal side = (page.width() - 8) / 8;
        driver().clickAt(page.mapToScene({4 + (index % 8 + 0.5) * side, 4 + (index / 8 + 0.5) * side}));
    }

private slots:
    void init()
    {
        begin();
        m_service->write(m_boris, m_chat, u"Привет! Ну что, едем в субботу?"_s);
    }
    void cleanup() { end(); }

    void emojiComeFromBesideTheText()
    {
        open();
        driver().click(u"composerInput"_s);
        driver().type(u"ab"_s);
        driver().press(Qt::Key_Left);
        hover(u"emojiButton"_s);
        driver().item(u"floatingChooser"_s);
        hover(u"smileysPage"_s);
        pass(400);
        driver().picture(u"panel-emoji-floating"_s);
        pick(0);
        QCOMPARE(composer().text(), u"a😀b"_s);
        driver().type(u"c"_s);                              // the keyboard has stayed with the text
        QCOMPARE(composer().text(), u"a😀cb"_s);
        moveTo({500, 100});
        QTRY_VERIFY(!driver().find(u"floatingChooser"_s));

        driver().click(u"emojiButton"_s);
        driver().item(u"emojiPanel"_s);
        pick(1);
        QCOMPARE(composer().text(), u"a😀c😃b"_s);
        composer().setText(u"a🇩🇪👍🏽"_s);
        driver().click(u"eraseButton"_s);
        QCOMPARE(composer().text(), u"a🇩🇪👍"_s);
        driver().click(u"eraseButton"_s);
        driver().click(u"eraseButton"_s);
        QCOMPARE(composer().text(), u"a🇩"_s);
        pass(300);
        driver().picture(u"panel-emoji-docked"_s);
        driver().click(u"closePanelButton"_s);
        QVERIFY(!driver().find(u"emojiPanel"_s));
    }

    void writingGoesOnAfterAnEmoji()
    {
        open();
        driver().click(u"emojiButton"_s);
        pick(0);
        driver().type(u"!"_s);
        QCOMPARE(composer().text(), u"😀!"_s);
        driver().press(Qt::Key_Escape);
        QTRY_VERIFY(!driver().find(u"emojiPanel"_s));
    }

    void theKeyboardGetsThereToo()
    {
        open();
        driver().press(Qt::Key_Tab);
        QQuickItem &button = driver().item(u"emojiButton"_s);
        button.forceActiveFocus(Qt::TabFocusReason);
        driver().press(Qt::Key_Return);
        driver().item(u"emojiPanel"_s);
        driver().type(u"grinning"_s);
        driver().press(Qt::Key_Return);
        QCOMPARE(composer().text(), u"😀"_s);
        driver().press(Qt::Key_Escape);
        QTRY_VERIFY(!driver().find(u"emojiPanel"_s));
        QVERIFY(button.hasActiveFocus());

        addPack(u"Cats"_s, u"cats"_s);
        driver().item(u"stickerButton"_s).forceActiveFocus(Qt::TabFocusReason);
        driver().press(Qt::Key_Return);
        driver().item(u"stickerTile5"_s);
        driver().press(Qt::Key_Right);
        driver().press(Qt::Key_Down);
        pass(300);
        driver().picture(u"panel-stickers-keyboard"_s);
        driver().press(Qt::Key_Return);
        QVERIFY(waitUntil([&] { return lastMessage()->isSticker(); }));
    }

    // The packs as the strip has them
    QStringList packs()
    {
        QStringList names;
        QList<QQuickItem *> tiles;
        for (QQuickItem *tile : driver().item(u"storeTab"_s).parentItem()->childItems()) {
            if (tile->objectName().startsWith("pack"))
                tiles.append(tile);
        }
        std::sort(tiles.begin(), tiles.end(), [](QQuickItem *one, QQuickItem *other) { return one->x() < other->x(); });
        for (QQuickItem *tile : tiles)
            names.append(tile->property("label").toString());
        return names;
    }
    standin::Id addPack(const QString &name, const QString &folder, const QString &type = u"static"_s, bool isInstalled = true)
    {
        return m_service->with([&](standin::World &world) {
            const standin::Id pack = world.stickers->addPack(name, folder, type, 6);
            if (isInstalled)
                world.stickers->install(pack, m_anna);
            return pack;
        });
    }
    MessagePtr lastMessage() { return m_home->account.chats().messages().getMessages(m_chat).last(); }

    void stickersAreSent()
    {
        const standin::Id cats = addPack(u"Cats"_s, u"cats"_s);
        const standin::Id dogs = addPack(u"Собаки"_s, u"dogs"_s, u"animated"_s);
        open();
        driver().click(u"stickerButton"_s);
        driver().item(u"stickerPanel"_s);
        QTRY_COMPARE(packs(), (QStringList{u"Cats"_s, u"Собаки"_s}));
        driver().click(u"pack%1"_s.arg(dogs));
        driver().click(u"stickerTile3"_s);                  // a premium one
        QVERIFY(waitUntil([&] { return lastMessage()->isSticker() && lastMessage()->id > 0; }));
        QCOMPARE(lastMessage()->stickerPath, m_service->with([&](standin::World &world) { return world.stickers->path(dogs, 3); }));
        QVERIFY(!m_home->stage.look.stickerEffects.address().isEmpty());
        QVERIFY(!driver().find(u"stickerPanel"_s));

        hover(u"stickerButton"_s);
        driver().item(u"floatingChooser"_s);
        QTRY_COMPARE(packs(), (QStringList{u"Собаки"_s, u"Cats"_s}));        // what is used comes first
        pass(500);
        driver().picture(u"panel-stickers-floating"_s);
        driver().click(u"stickerTile0"_s);
        QVERIFY(!driver().find(u"floatingChooser"_s));

        m_service->call(m_anna, u"DELETE"_s, u"/sticker-packs/%1/uninstall"_s.arg(cats));      // at another device
        driver().click(u"stickerButton"_s);
        QTRY_COMPARE(packs(), QStringList{u"Собаки"_s});
    }

    void aDoubleClickOnAStickerOpensNothingBelow()
    {
        addPack(u"Cats"_s, u"cats"_s);
        m_service->with([&](standin::World &world) {
            standin::History pictures(world, m_chat);
            for (int i = 0; i < 4; ++i)
                pictures.show(m_anna, i);
        });
        open();
        driver().click(u"stickerButton"_s);
        const QPointF place = driver().placeOf(u"stickerTile0"_s);
        driver().clickAt(place);
        driver().clickAgainAt(place);
        QVERIFY(waitUntil([&] { return lastMessage()->isSticker() && lastMessage()->id > 0; }));
        QVERIFY(!driver().find(u"pictureViewer"_s));
    }

    void textsAreSentWithAnEffect()
    {
        addPack(u"Cats"_s, u"cats"_s);
        open();
        driver().click(u"composerInput"_s);
        driver().type(u"party"_s);
        driver().click(u"stickerButton"_s);
        driver().click(u"effectsTab"_s);
        driver().click(u"jellyEffect"_s);
        QVERIFY(waitUntil([&] { return lastMessage()->text == u"party"_s; }));
        QCOMPARE(lastMessage()->meta->value("effect").toString(), u"jelly"_s);
        driver().click(u"jellyEffect"_s);
        QCOMPARE(m_home->stage.look.toast.toasts()->last()->value("message").toString(), u"Сначала напиши текст"_s);

        const TextEffect &sample = *driver().item(u"jellyEffect"_s).findChild<TextEffect *>();
        QVERIFY(!sample.isAtRest());
        pass(31'000);                                       // nobody is there any more
        QVERIFY(sample.isAtRest());
    }

    void aPackThatCantBeHadLetsTheWindowRest()
    {
        m_service->with([](standin::World &world) { world.emoji->addPack(u"Work"_s, {u"💻"_s}, standin::Emoji::Lines); });
        m_service->on("GET", "/emoji-packs/*").answer(500);
        open();
        driver().click(u"stickerButton"_s);
        driver().click(u"emojiMode"_s);
        driver().item(u"emojiPack0"_s);
        const QQuickItem &sign = *driver().item(u"customEmojiLoader"_s).childItems().first();
        const auto moves = [&] {
            const qreal from = sign.property("from").toReal();
            pass(100);
            return sign.property("from").toReal() != from;
        };
        QVERIFY(moves());
        pass(31'000);
        QVERIFY(!moves());
    }

    void customEmojiComeIntoTheText()
    {
        const QJsonObject third = m_service->with([&](standin::World &world) {
            world.emoji->addPack(u"Work"_s, {u"💻"_s, u"☕"_s}, standin::Emoji::Lines);
            return world.emoji->emoji(world.emoji->addPack(u"Настроение"_s, {u"😀"_s, u"😎"_s, u"🤔"_s}, standin::Emoji::Moving), 2);
        });
        const qint64 id = third["id"].toInteger();
        open();
        driver().click(u"composerInput"_s);
        driver().type(u"hm "_s);
        driver().click(u"stickerButton"_s);
        driver().click(u"emojiMode"_s);
        QVERIFY(!driver().find(u"recentTab"_s));
        driver().click(u"emojiPack1"_s);
        driver().click(u"customEmoji2"_s);
        QCOMPARE(composer().text(), u"hm :ce%1:"_s.arg(id));
        pass(500);
        driver().picture(u"panel-custom-chosen"_s);
        driver().click(u"composerInput"_s);
        driver().press(Qt::Key_Return);
        QVERIFY(waitUntil([&] { return lastMessage()->text == u"hm 🤔"_s; }));
        QCOMPARE(customEmojiEntities(lastMessage()->meta).value(0).emoji.id, id);

        driver().click(u"stickerButton"_s);                 // away, and back again
        driver().click(u"stickerButton"_s);
        driver().click(u"emojiMode"_s);
        driver().item(u"recentTab"_s);
        driver().click(u"customEmoji0"_s);
        QCOMPARE(composer().text(), u":ce%1:"_s.arg(id));
        driver().click(u"emojiButton"_s);
        driver().click(u"eraseButton"_s);                   // not a part of its code
        QCOMPARE(composer().text(), QString());

        driver().click(u"stickerButton"_s);
        driver().click(u"emojiMode"_s);
        driver().click(u"emojiPack1"_s);
        driver().click(u"customEmoji0"_s);
        driver().click(u"recentTab"_s);
        const QPointF second = driver().placeOf(u"customEmoji1"_s);
        driver().clickAt(second);
        driver().clickAgainAt(second);
        pass(600);
        driver().clickAt(second);
        QCOMPARE(composer().text().count(u":ce%1:"_s.arg(id)), 3);
    }

    void packsComeFromTheStore()
    {
        addPack(u"Cats"_s, u"cats"_s, u"static"_s, false);
        addPack(u"Собаки"_s, u"dogs"_s, u"animated"_s, false);
        const auto entry = [&](const QString &title) -> QQuickItem & {
            for (int i = 0;; ++i) {
                QQuickItem *row = driver().find(u"storeEntry%1"_s.arg(i));
                if (i > 9)
                    qFatal("the store has no %s", qPrintable(title));
                if (row && row->property("entry").value<StoreEntry>().title == title)
                    return *row;
            }
        };
        const auto button = [&](const QString &title) {
            return entry(title).mapToScene({entry(title).width() - 40, entry(title).height() / 2});
        };
        const auto press = [&](const QString &title) { driver().clickAt(button(title)); };
        open();
        driver().click(u"stickerButton"_s);
        m_service->on("GET", "/sticker-packs/catalog").once().answer(503);
        driver().click(u"addStickersButton"_s);
        QTRY_COMPARE(driver().item(u"storeEntries"_s).property("emptyText").toString(), u"Не удалось загрузить список"_s);
        driver().press(Qt::Key_Escape);
        driver().click(u"addStickersButton"_s);
        driver().item(u"storeEntry0"_s);
        pass(500);

        standin::Rule &refusal = m_service->on("POST", "/sticker-packs/*/install").answer(422);
        press(u"Cats"_s);
        QTRY_VERIFY(m_home->stage.look.toast.toasts()->last());
        QVERIFY(driver().find(u"stickerStore"_s));          // nothing was added
        refusal.remove();
        m_service->on("GET", "/sticker-packs/my").once().answer(500);           // it is there all the same
        press(u"Cats"_s);
        QTRY_VERIFY(!driver().find(u"stickerStore"_s));
        QTRY_COMPARE(packs(), QStringList{u"Cats"_s});

        driver().click(u"storeTab"_s);
        driver().item(u"storeEntry0"_s);
        pass(500);
        driver().click(u"stickerSearch"_s);
        driver().type(u"SPACE"_s);                          // a set from outside, by its own name
        QTRY_COMPARE(driver().item(u"storeEntries"_s).property("count").toInt(), 1);
        m_service->setClock([now = QDateTime::currentDateTimeUtc()] { return now; });      // it imports when the test says so
        press(u"Космические коты"_s);
        QTRY_COMPARE(m_service->requests("POST", "/sticker-packs/import").size(), 1);
        m_service->passTime(1s);
        QTRY_VERIFY(driver().item(u"packNews"_s).property("text").toString() == u"Загрузка 50%"_s);
        driver().picture(u"store-importing"_s);
        driver().item(u"stickerSearch"_s).setProperty("text", QString());
        driver().item(u"storeEntry1"_s);
        m_service->on("POST", "/sticker-packs/*/install").once().answer(422);
        press(u"Собаки"_s);                                 // another one is refused meanwhile
        m_service->passTime(2s);
        QTRY_VERIFY(!driver().find(u"stickerStore"_s));
        QTRY_COMPARE(packs(), (QStringList{u"Cats"_s, u"Космические коты"_s}));

        driver().click(u"storeTab"_s);
        driver().item(u"storeEntry0"_s);
        pass(500);
        const QPointF remove = button(u"Cats"_s);
        driver().clickAt(remove);
        driver().clickAgainAt(remove);                      // it would be added again by now
        pass(500);
        QTRY_COMPARE(packs(), QStringList{u"Космические коты"_s});
        QVERIFY(driver().find(u"stickerStore"_s));
    }

    void looks_data()
    {
        WindowLook::addRows({1100, 760}, {420, 640});
    }

    void looks()
    {
        open(WindowLook::ofRow());
        const auto picture = [&](const QString &name) {
            pass(500);
            driver().picture(u"panel-%1-%2"_s.arg(name, QString(QTest::currentDataTag())));
        };
        driver().click(u"emojiButton"_s);
        picture(u"emoji"_s);
        driver().click(u"stickerButton"_s);
        picture(u"no-stickers"_s);
        addPack(u"Cats"_s, u"cats"_s);
        addPack(u"Собаки"_s, u"dogs"_s, u"animated"_s);
        addPack(u"Films"_s, u"films"_s, u"video"_s);
        driver().click(u"stickerButton"_s);
        driver().click(u"stickerButton"_s);
        picture(u"stickers"_s);
        driver().click(u"effectsTab"_s);
        picture(u"effects"_s);
        driver().click(u"emojiTab"_s);
        picture(u"sticker-emoji"_s);
        driver().click(u"storeTab"_s);
        picture(u"store"_s);
        driver().press(Qt::Key_Escape);
        pass(700);
        driver().click(u"emojiMode"_s);
        picture(u"no-custom"_s);
        m_service->with([&](standin::World &world) {
            const QStringList moods{u"😀"_s, u"😎"_s, u"🤔"_s, u"😴"_s, u"🥳"_s, u"😍"_s};
            world.emoji->addPack(u"Настроение"_s, moods + moods + moods + moods, standin::Emoji::Moving);
            world.emoji->addPack(u"Work"_s, moods, standin::Emoji::Lines);
        });
        driver().click(u"stickerButton"_s);
        driver().click(u"stickerButton"_s);
        driver().click(u"emojiMode"_s);
        picture(u"custom"_s);
        driver().click(u"emojiPack1"_s);
        picture(u"custom-lines"_s);
    }
};

QTEST_MAIN(PanelsTest)
#include "panels_test.moc"
