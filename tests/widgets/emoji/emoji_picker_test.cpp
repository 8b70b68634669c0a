#include "kit/emoji_host.h"
#include "kit/window/slow_hand.h"
#include "kit/window/stage.h"
#include "models/emoji/emoji_catalog.h"
#include "screens/media/media_image_provider.h"

using namespace Qt::StringLiterals;

// The picker of all emoji, as the screens embed it.
class EmojiPickerTest : public QObject
{
    Q_OBJECT

    EmojiHost m_emojis{u"😀😃😄😁😆😅🤣😂👍🇩🇪"_s};
    std::unique_ptr<Stage> m_stage;
    QQuickItem *m_picker = nullptr;
    QStringList m_picked;

    void open(const QString &properties = {}, const Stage::Prepare &prepare = {})
    {
        m_picked.clear();
        m_stage.reset();                                    // Qt shares what is being loaded between engines
        m_stage = std::make_unique<Stage>(
            u"EmojiPicker { objectName: 'picker'; width: 350; height: 380; focus: true; %1 }"_s.arg(properties), QSize(380, 500),
            [&](QQmlEngine &engine) {
                engine.addImageProvider("media", new MediaImageProvider(m_emojis.cache));
                if (prepare)
                    prepare(engine);
            });
        m_picker = &driver().item("picker");
        connect(m_picker, SIGNAL(picked(QString)), this, SLOT(note(QString)));
    }
    WindowDriver &driver() { return m_stage->driver; }
    QString category() { return m_picker->property("category").toString(); }
    // The middle of an emoji's cell on the first page, eight to a row.
    QPointF placeOf(int index)
    {
        const qreal cell = (350.0 - 8) / 8;
        return m_picker->mapToScene({4 + (index % 8 + 0.5) * cell, 46 + 4 + (index / 8 + 0.5) * cell});
    }

public slots:
    void note(const QString &emoji) { m_picked += emoji; }

private slots:
    void cleanup() { m_stage.reset(); }

    void picksByThePointer()
    {
        open();
        driver().clickAt(placeOf(9));
        QCOMPARE(m_picked.size(), 1);
        QCOMPARE(m_picked.first(), EmojiCatalog::instance().categories()[0].emojis[9].text);
        driver().clickAt(placeOf(0) - QPointF(0, 8 + 30));  // in the bar
        QCOMPARE(m_picked.size(), 1);
    }

    void picksByTheKeyboard()
    {
        open();
        driver().press(Qt::Key_Return);                     // nothing is chosen yet
        QVERIFY(m_picked.isEmpty());
        for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Down, Qt::Key_Right, Qt::Key_Right, Qt::Key_Left, Qt::Key_Return})
            driver().press(key);
        QCOMPARE(m_picked.takeLast(), EmojiCatalog::instance().categories()[0].emojis[9].text);
        driver().type("thumbs");
        driver().press(Qt::Key_Return);
        QCOMPARE(m_picked.takeLast(), u"👍"_s);
        driver().press(Qt::Key_Right);
        driver().press(Qt::Key_Return);
        QCOMPARE(m_picked.takeLast(), u"👎"_s);
        driver().type("qqq");
        driver().press(Qt::Key_Return);
        QVERIFY(m_picked.isEmpty());
    }

    void offersTheColourOfSkin()
    {
        open();
        driver().type("thumbs up");
        driver().press(Qt::Key_Menu);
        driver().item("tone5");
        pass(300);
        driver().picture("emoji-tones");
        driver().press(Qt::Key_Right);
        driver().press(Qt::Key_Return);
        QCOMPARE(m_picked.takeLast(), u"👍🏻"_s);
        driver().clickAt(placeOf(0), Qt::RightButton);
        driver().item("tone5");
        m_stage->window->grabWindow();
        driver().click("tone5");
        QCOMPARE(m_picked.takeLast(), u"👍🏿"_s);
    }

    void picksWhatHasNoOtherColourByALongPressToo()
    {
        open();
        const SlowHand hand;
        const QPoint place = placeOf(0).toPoint();
        QTest::mousePress(m_stage->window.get(), Qt::LeftButton, {}, place);
        pass(100);
        QTest::mouseRelease(m_stage->window.get(), Qt::LeftButton, {}, place);
        QCOMPARE(m_picked, QStringList{u"😀"_s});
    }

    void turnsPages()
    {
        open();
        QSignalSpy turns(m_picker, SIGNAL(categoryChosen(QString)));
        driver().click("flagsEmojis");
        QTRY_COMPARE(category(), "flags");
        QCOMPARE(turns.size(), 1);
        // A swipe to the right brings the one before; a short one none.
        const auto swipe = [&](int way) {
            QWindow *window = m_stage->window.get();
            const QPoint start(100, 200);
            QTest::mousePress(window, Qt::LeftButton, {}, start);
            for (int i = 1; i <= 10; ++i)
                QTest::mouseMove(window, start + QPoint(way * i / 10, 0), 20);
            QTest::mouseRelease(window, Qt::LeftButton, {}, start + QPoint(way, 0), 20);
            pass(500);
        };
        swipe(200);
        QCOMPARE(category(), "symbols");
        QCOMPARE(turns.size(), 2);
        swipe(60);
        QCOMPARE(category(), "symbols");
        QCOMPARE(turns.size(), 2);
        QVERIFY(m_picked.isEmpty());
    }

    void showsWhatWasPickedLast()
    {
        open("hasRecent: true; firstCategory: 'recent'");
        QCOMPARE(category(), "smileys");                    // nothing is recent
        QVERIFY(!driver().find("recentEmojis"));
        open("hasRecent: true; firstCategory: 'recent'", [](QQmlEngine &engine) {
            for (const QString &emoji : {u"😀"_s, u"🇩🇪"_s, u"😀"_s})
                engineObject<EmojiSet>(&engine)->notePicked(emoji);
        });
        QCOMPARE(category(), "recent");
        driver().clickAt(placeOf(1));
        QCOMPARE(m_picked, QStringList(u"🇩🇪"_s));
        pass(500);
        driver().picture("emoji-recent");
    }
};

QTEST_MAIN(EmojiPickerTest)
#include "emoji_picker_test.moc"
