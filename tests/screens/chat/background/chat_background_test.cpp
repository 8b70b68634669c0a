/*
 * Checks the background of the chat on two levels. The functions that place glyphs and lights are
 * called directly and compared with worked numbers, while the QML item is put on a Stage, where
 * its phase is watched and pictures are taken. The window tests reach the item by its object name,
 * so the QML they pass in has to set it.
 */
#include "kit/window/stage.h"
#include "screens/chat/background/glyph_images.h"
#include "screens/chat/background/wandering_lights.h"
#include "theme/motion.h"

using namespace Qt::StringLiterals;

class ChatBackgroundTest : public QObject
{
    Q_OBJECT

    static qreal phaseOf(Stage &stage) { return stage.driver.item("background").property("phase").toReal(); }

private slots:
    // QTest runs this after each test and each data row, even a failed one. The slowness is
    // static, so a changed value would otherwise reach the next test.
    void cleanup() { Motion::setSlowness(1); }

    void scattersTheSameGlyphsEverywhere()
    {
        const QSizeF field(1280, 720);
        // 1280 × 720 is 921,600, which makes one glyph for every 2400 square units; a field of one
        // unit gets none.
        QCOMPARE(glyph_pattern::count(field), 384);
        QCOMPARE(glyph_pattern::count({1, 1}), 0);
        const auto first = glyph_pattern::glyph(0, field, true);
        QCOMPARE(first.symbol, 8);
        // The expected numbers are rounded to three digits, hence the tolerance.
        QVERIFY(QLineF(first.centre, {950.428, 349.232}).length() < 0.001);
        QVERIFY(std::abs(first.size - 17.438) < 0.001);
        for (int i = 0; i < 384; ++i) {
            const auto dark = glyph_pattern::glyph(i, field, true), light = glyph_pattern::glyph(i, field, false);
            QVERIFY(dark.symbol >= 0 && dark.symbol < 48 && dark.size >= 16 && dark.size <= 30);
            QVERIFY(dark.opacity >= 0.025 && dark.opacity <= 0.055 && light.opacity >= 0.012 && light.opacity <= 0.025);
            // A change of theme may alter how strong a glyph is, but must not move it.
            QCOMPARE(light.centre, dark.centre);
        }
    }

    // A symbol that no font has would show as an empty box: the same one for all such symbols.
    void hasEverySymbol()
    {
        const QImage image = glyph_pattern::draw({{1280, 720}, 1, true});
        QCOMPARE(image.size(), QSize(1280, 720));
        qsizetype drawn = 0;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                drawn += qAlpha(image.pixel(x, y)) > 0;
        // The bounds are 7,680 and 115,200 of 921,600 pixels, so both an empty picture and a
        // filled one fail.
        QVERIFY2(drawn > 384 * 20 && drawn < 384 * 300, qPrintable(QString::number(drawn)));
    }

    void lightsWander()
    {
        QVERIFY(QLineF(WanderingLights::place(0, 0), {0.5, 0.95}).length() < 1e-9);
        // 0.55 × 0.7 + 2.1 = 2.485
        QVERIFY(QLineF(WanderingLights::place(1, 0.55), {0.5 + 0.52 * std::sin(2.485), 0.14 + 0.1 * std::cos(5.35535)}).length() < 1e-9);
    }

    void pulsesAddUp()
    {
        Stage stage(u"ChatBackground { objectName: 'background'; anchors.fill: parent }"_s);
        QQuickItem &background = stage.driver.item("background");
        QTRY_VERIFY(phaseOf(stage) > 0.1);                  // it moves once when it is first shown
        const qreal reached = phaseOf(stage);
        // The first move must still be under way here, or the pulse below would not meet a running
        // one.
        QVERIFY(reached < 0.55);
        QMetaObject::invokeMethod(&background, "pulse");
        QTRY_VERIFY(phaseOf(stage) >= 0.55 + reached);
        pass(100);
        // Two steps of 0.55 end at 1.1. A pulse that set the phase straight to its end would fail
        // here.
        QVERIFY(phaseOf(stage) < 2 * 0.55);

        stage.look.theme.setLite(true);
        // Read after the switch, so that only the pulse could make a difference.
        const qreal resting = phaseOf(stage);
        QMetaObject::invokeMethod(&background, "pulse");
        pass(100);
        QCOMPARE(phaseOf(stage), resting);
    }

    void pictures_data()
    {
        QTest::addColumn<bool>("isDark");
        QTest::newRow("dark") << true;
        QTest::newRow("light") << false;
    }

    void pictures()
    {
        QFETCH(bool, isDark);
        Stage stage(u"ChatBackground { objectName: 'background'; anchors.fill: parent }"_s, {1280, 720});
        stage.look.themeProvider.setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        pass(1600);
        const QImage whole = stage.driver.picture(u"chat-background-"_s + QLatin1String(QTest::currentDataTag()));
        stage.look.theme.setLite(true);
        pass(50);
        const QImage plain = stage.driver.picture(u"chat-background-lite-"_s + QLatin1String(QTest::currentDataTag()));
        QVERIFY(whole != plain);                            // the symbols are gone
    }
};

QTEST_MAIN(ChatBackgroundTest)
#include "chat_background_test.moc"
