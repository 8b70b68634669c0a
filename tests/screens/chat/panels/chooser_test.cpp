#include "kit/manual_clock.h"
#include "screens/chat/panels/chooser.h"

#include <QTest>

using namespace std::chrono_literals;

class ChooserTest : public QObject
{
    Q_OBJECT

private slots:
    void floatsWhileThePointerIsThere()
    {
        ManualClock clock;
        bool isHeld = false;
        Choosers choosers([&] { return isHeld; });
        Chooser &emoji = *choosers.emoji();
        emoji.setOnButton(true);
        QVERIFY(emoji.isFloating());
        emoji.setOnButton(false);                           // up into it
        clock.advance(199ms);
        emoji.setOnPanel(true);
        clock.advance(1min);
        QVERIFY(emoji.isFloating());
        emoji.setOnButton(true);
        emoji.setOnPanel(false);
        emoji.setOnPanel(true);                             // told before the other is left
        emoji.setOnButton(false);
        clock.advance(1min);
        QVERIFY(emoji.isFloating());
        emoji.setOnPanel(false);
        clock.advance(299ms);
        QVERIFY(emoji.isFloating());
        clock.advance(1ms);
        QVERIFY(!emoji.isFloating());

        emoji.setOnButton(true);
        emoji.setOnButton(false);
        clock.advance(200ms);
        QVERIFY(!emoji.isFloating());

        emoji.setOnButton(true);                            // a menu of its own lies over it
        isHeld = true;
        emoji.setOnButton(false);
        clock.advance(10s);
        QVERIFY(emoji.isFloating());
        isHeld = false;
        clock.advance(200ms);
        QVERIFY(!emoji.isFloating());
    }

    void oneStandsBesideTheConversation()
    {
        ManualClock clock;
        Choosers choosers([] { return false; });
        Chooser &emoji = *choosers.emoji(), &stickers = *choosers.stickers();
        emoji.setOnButton(true);
        emoji.toggle();
        QVERIFY(emoji.isDocked() && !emoji.isFloating());
        emoji.setOnButton(false);
        emoji.setOnButton(true);
        clock.advance(1s);
        QVERIFY(emoji.isDocked() && !emoji.isFloating());
        stickers.setOnButton(true);
        QVERIFY(stickers.isFloating());
        stickers.toggle();
        QVERIFY(stickers.isDocked() && !emoji.isDocked());
        emoji.setOnButton(true);
        stickers.toggle();
        QVERIFY(!stickers.isDocked() && emoji.isFloating());
        stickers.toggle();
        QVERIFY(!emoji.isFloating());
    }

    void keepsItsDistanceFromTheEdges_data()
    {
        QTest::addColumn<QRectF>("button");
        QTest::addColumn<QSizeF>("window");
        QTest::addColumn<QRectF>("emoji");
        QTest::addColumn<QRectF>("stickers");
        QTest::newRow("usual") << QRectF(900, 740, 30, 30) << QSizeF(1100, 800) << QRectF(580, 212, 350, 520) << QRectF(570, 212, 360, 520);
        QTest::newRow("large") << QRectF(900, 1140, 30, 30) << QSizeF(1100, 1200) << QRectF(580, 532, 350, 600) << QRectF(570, 532, 360, 600);
        QTest::newRow("low") << QRectF(900, 300, 30, 30) << QSizeF(1100, 400) << QRectF(580, 8, 350, 300) << QRectF(570, 8, 360, 320);
        QTest::newRow("narrow") << QRectF(320, 440, 30, 30) << QSizeF(380, 500) << QRectF(8, 107, 350, 325) << QRectF(8, 107, 360, 325);
        QTest::newRow("right edge") << QRectF(1080, 740, 30, 30) << QSizeF(1100, 800) << QRectF(742, 212, 350, 520) << QRectF(732, 212, 360, 520);
    }

    void keepsItsDistanceFromTheEdges()
    {
        QFETCH(QRectF, button);
        QFETCH(QSizeF, window);
        Choosers choosers([] { return false; });
        QTEST(choosers.emoji()->floatingRect(button, window), "emoji");
        QTEST(choosers.stickers()->floatingRect(button, window), "stickers");
    }
};

QTEST_GUILESS_MAIN(ChooserTest)
#include "chooser_test.moc"
