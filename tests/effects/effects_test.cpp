/*
 * Checks the effects by the pixels that a real window shows. Each test loads a small QML scene
 * into a Stage, takes pictures and compares single points, chosen where a wrong blur, corner or
 * flame would change the colour. Lite mode is switched through the stage's theme and has to turn
 * the costly effects off.
 */
#include "effects/burn_effect.h"
#include "kit/window/stage.h"

class EffectsTest : public QObject
{
    Q_OBJECT

private slots:
    // Stripes behind frosted glass run into one grey; in lite mode they stay.
    void blurIsOffInLiteMode()
    {
        // The stripes are 10 wide and begin with black, so x = 205 lies in a black one and 215 in
        // a white one. The frosted square covers 100 to 300 both ways, which puts y = 200 inside
        // it and y = 90 above. It sits in a shifted parent, so a backdrop taken from the wrong
        // place would show.
        Stage stage(QStringLiteral(
            "Item { anchors.fill: parent\n"
            "  Item { id: back; anchors.fill: parent\n"
            "    Row { Repeater { model: 50; Rectangle { width: 10; height: 500; color: index % 2 ? 'white' : 'black' } } } }\n"
            "  Item { x: 50; y: 50\n"
            "    LiteBlur { x: 50; y: 50; width: 200; height: 200; backdrop: back; sigma: 20\n"
            "      Rectangle { width: 20; height: 20; color: 'red' } } } }"), {500, 500});
        pass(100);
        const QImage frosted = stage.driver.picture("blur");
        const auto isStriped = [](const QImage &image, int y) {
            return qGray(image.pixel(205, y)) < 60 && qGray(image.pixel(215, y)) > 195;
        };
        // What lies inside the blur is drawn sharp on top of it.
        QCOMPARE(frosted.pixelColor(110, 110), QColor(Qt::red));
        QVERIFY(!isStriped(frosted, 200));
        QVERIFY(isStriped(frosted, 90));
        stage.look.theme.setLite(true);
        QTRY_VERIFY(isStriped(stage.window->grabWindow(), 200));
    }

    void clipsEachCornerByItsOwnRadius()
    {
        // The vector begins with the upper left corner, and its third value is the lower right.
        // The two zeros leave the other corners square.
        Stage stage(QStringLiteral("RoundedClip { x: 50; y: 50; width: 100; height: 100; corners: Qt.vector4d(40, 0, 20, 0)\n"
                                   "Rectangle { anchors.fill: parent; color: 'red' } }"), {500, 500});
        const QImage image = stage.driver.picture("clip");
        const auto isRed = [&](int x, int y) { return image.pixelColor(x, y) == QColor(Qt::red); };
        QVERIFY(!isRed(60, 60) && isRed(63, 63));           // 11.7 px lie outside a corner of 40 along the diagonal
        QVERIFY(isRed(149, 50) && isRed(50, 149));
        // With a radius of 20 the arc's centre is at 130, 130: pixel 145 is about 22 away from it
        // and pixel 142 about 18.
        QVERIFY(!isRed(145, 145) && isRed(142, 142));
    }

    void burnsHigherThingsLonger()
    {
        // The values here and the 1118 for a height of 120 below fit 950 ms and 1.4 ms for each
        // pixel, held between 1000 and 2200: a height of 20 would give 978, and 900 would give
        // 2210.
        QCOMPARE(BurnEffect::durationFor(20).count(), 1000);
        QCOMPARE(BurnEffect::durationFor(300).count(), 1370);
        QCOMPARE(BurnEffect::durationFor(900).count(), 2200);
    }

    // From the whole picture to nothing. What is below may change and go meanwhile.
    void burns()
    {
        Stage stage(QStringLiteral(
            "Item { anchors.fill: parent\n"
            "  Rectangle { objectName: 'card'; x: 50; y: 50; width: 400; height: 120; radius: 18; color: '#256F49'\n"
            "    Label { anchors.centerIn: parent; text: 'See you there'; font.pixelSize: 24 } }\n"
            "  BurnLayer { objectName: 'fires'; anchors.fill: parent } }"), {500, 220});
        auto &fires = static_cast<BurnEffect &>(stage.driver.item("fires"));
        QQuickItem &card = stage.driver.item("card");
        stage.look.theme.setLite(true);
        // In lite mode nothing burns and no duration comes back, so a caller can't wait for an
        // end.
        QVERIFY(!fires.disintegrate(card));
        stage.look.theme.setLite(false);
        const QImage before = stage.window->grabWindow();
        QCOMPARE(fires.disintegrate(card), std::optional(milliseconds(1118)));
        // The card is hidden at once, so the first picture can match the earlier one only if the
        // fire burns a picture of its own.
        card.setOpacity(0);
        const QImage first = stage.driver.picture("burn-0");
        QVERIFY(std::abs(qGray(first.pixel(60, 100)) - qGray(before.pixel(60, 100))) < 12);
        for (int i = 1; i < 5; ++i) {
            pass(200);
            stage.driver.picture(QStringLiteral("burn-%1").arg(i));
        }
        QTRY_VERIFY(fires.childItems().isEmpty());
        // Where the card was, the window now has the colour of its empty corner.
        QCOMPARE(stage.window->grabWindow().pixel(60, 100), before.pixel(10, 10));
    }
};

QTEST_MAIN(EffectsTest)
#include "effects_test.moc"
