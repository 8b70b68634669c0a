#include "kit/window/stage.h"

class EffectsTest : public QObject
{
    Q_OBJECT

private slots:
    // Stripes behind frosted glass run into one grey; in lite mode they stay.
    void blurIsOffInLiteMode()
    {
        Stage stage(QStringLiteral(
            "Item { anchors.fill: parent\n"
            "  Item { id: back; anchors.fill: parent\n"
            "    Row { Repeater { model: 50; Rectangle { width: 10; height: 500; color: index % 2 ? 'white' : 'black' } } } }\n"
            "  Item { x: 50; y: 50\n"
            "    LiteBlur { x: 50; y: 50; width: 200; height: 200; backdrop: back; sigma: 20\n"
            "      Rectangle { width: 20; height: 20; color: 'red' } } } }"), {500, 500});
        QTest::qWait(100);
        const QImage frosted = stage.driver.picture("blur");
        const auto isStriped = [](const QImage &image, int y) {
            return qGray(image.pixel(205, y)) < 60 && qGray(image.pixel(215, y)) > 195;
        };
        QCOMPARE(frosted.pixelColor(110, 110), QColor(Qt::red));
        QVERIFY(!isStriped(frosted, 200));
        QVERIFY(isStriped(frosted, 90));
        stage.look.theme.setLite(true);
        QTRY_VERIFY(isStriped(stage.window->grabWindow(), 200));
    }

    void clipsEachCornerByItsOwnRadius()
    {
        Stage stage(QStringLiteral("RoundedClip { x: 50; y: 50; width: 100; height: 100; corners: Qt.vector4d(40, 0, 20, 0)\n"
                                   "Rectangle { anchors.fill: parent; color: 'red' } }"), {500, 500});
        const QImage image = stage.driver.picture("clip");
        const auto isRed = [&](int x, int y) { return image.pixelColor(x, y) == QColor(Qt::red); };
        QVERIFY(!isRed(60, 60) && isRed(63, 63));           // 11.7 px lie outside a corner of 40 along the diagonal
        QVERIFY(isRed(149, 50) && isRed(50, 149));
        QVERIFY(!isRed(145, 145) && isRed(142, 142));
    }
};

QTEST_MAIN(EffectsTest)
#include "effects_test.moc"
