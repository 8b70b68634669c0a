/*
 * Checks the animated text effects from three sides: the names they have in messages, the matrix
 * that each one gives at a certain time, and the object that plays them. The matrices are compared
 * point by point from a table, without a window or a clock. Playing is tested on real time that is
 * shortened through Motion, and the last test takes pictures for the eye and compares nothing.
 */
#include "effects/text_effect.h"
#include "kit/window/stage.h"
#include "theme/motion.h"

class TextEffectTest : public QObject
{
    Q_OBJECT

private slots:
    void cleanup()
    {
        // Motion's settings are shared by the whole program, so what one test changes has to be
        // undone even when it fails halfway.
        Motion::setSlowness(1);
        Motion::setStill(false);
    }

    void isNamedInTheMessage()
    {
        QCOMPARE(koltaEffectNames().size(), 16);
        QCOMPARE(koltaEffectFromId("slam"), KoltaTextEffect::Slam);
        QCOMPARE(koltaEffectFromId("orbit"), KoltaTextEffect::Orbit);
        QCOMPARE(durationOf(*koltaEffectFromId("rainbow")).count(), 3600);
        // Names are matched exactly, capitals included, and an unknown one gives no effect instead
        // of a default.
        for (const char *unknown : {"Slam", "sparkle", ""})
            QCOMPARE(koltaEffectFromId(unknown), std::nullopt);
    }

    // Where the middle of a text of 100 x 20 and its upper right corner are
    void moves_data()
    {
        QTest::addColumn<qreal>("time");
        QTest::addColumn<QPointF>("middle");
        QTest::addColumn<QPointF>("corner");
        // The middle shows how far the text is shifted, the corner how it is scaled or turned
        // about the middle. At rest they are at 50, 10 and 100, 0.
        const auto add = [](const char *effect, qreal time, QPointF middle, QPointF corner) {
            QTest::addRow("%s at %g", effect, time) << time << middle << corner;
        };
        // The corner is 120 and 24 from the middle instead of 50 and 10, so the text begins at 2.4
        // times its size.
        add("slam", 0, {50, 10}, {170, -14});
        // It lands a little too small, at 0.94, and is halfway back to its size at 0.475.
        add("slam", 0.4, {50, 10}, {97, 0.6});
        add("slam", 0.475, {50, 10}, {98.5, 0.3});
        add("gentle", 0, {50, 10}, {70, 6});
        add("gentle", 1, {50, 10}, {100, 0});
        add("shake", 0.0625, {54, 10}, {104, 0});
        add("shake", 1, {50, 10}, {100, 0});
        // Two things at once: the middle is 14 higher, and the corner shows a growth to 1.06.
        add("bounce", 0.3, {50, -4}, {103, -14.6});
        add("bounce", 0.8, {50, 10}, {100, 0});
        add("loud", 0.5, {50, 10}, {116, -3.2});
        add("pulse", 0.25, {50, 10}, {104, -0.8});
        add("sway", 0.25, {50, 10}, {100.5097, 3.0162});            // clockwise
        // Wider by 0.12 and lower by the same share: 56 instead of 50 across, 8.8 instead of 10
        // upwards.
        add("jelly", 0.25, {50, 10}, {106, 1.2});
        add("rainbow", 0.5, {50, 10}, {100, 0});
        add("float", 0.25, {50, 14}, {100, 4});
        add("spin", 0.6, {50, 10}, {100, 0});
        add("flip", 0.3, {50, 10}, {0, 0});                         // half a turn: its back
        add("flip", 0.15, {50, 10}, {86.399, -0.5753});             // this end comes nearer
        add("drop", 0, {50, -16}, {100, -26});
        add("drop", 0.5, {50, 10}, {100, 0});
        add("quake", 0, {50, 12.5}, {100, 2.5});
        add("quake", 1, {50, 7.5}, {100, -2.5});
        add("orbit", 0.25, {50, 13}, {100, 3});
        // The round ends 3 to the right of the place, which is why this effect isn't at rest at
        // its end.
        add("orbit", 1, {53, 10}, {103, 0});
    }

    void moves()
    {
        QFETCH(qreal, time);
        QFETCH(QPointF, middle);
        QFETCH(QPointF, corner);
        // The row's name also carries the effect: "slam at 0.4" is cut at the first space. An
        // unknown name would dereference an empty optional here.
        const KoltaTextEffect effect = *koltaEffectFromId(QString(QTest::currentDataTag()).section(' ', 0, 0));
        const QMatrix4x4 matrix = applyKoltaEffect(effect, {100, 20}, time);
        const auto isAt = [&](QPointF from, QPointF to) {
            // Mapping a point includes the division for perspective, which the half-turned flip
            // needs.
            const QPointF place = matrix.map(from);
            const bool isThere = QLineF(place, to).length() < 0.01;
            if (!isThere)
                qWarning() << from << "is at" << place << "instead of" << to;
            return isThere;
        };
        QVERIFY(isAt({50, 10}, middle));
        QVERIFY(isAt({100, 0}, corner));
    }

    void playsThreeTimesAndRests()
    {
        followTests();                                      // a busy machine would leave out a round
        Motion::setSlowness(0.02);
        TextEffect effect(KoltaTextEffect::Orbit);
        QVERIFY(!effect.isAtRest());                        // it begins beside its place, and ends there
        int rounds = 0;
        qreal last = 0;
        connect(&effect, &TextEffect::moved, this, [&] {
            // Time runs upwards within a round, so each fall marks the start of a new one. Three
            // rounds make two falls.
            rounds += effect.time() < last;
            last = effect.time();
        });
        effect.play();
        QTRY_COMPARE(rounds, 2);
        // Gives a fourth round the time to show itself before the count is checked again.
        pass(200);
        QCOMPARE(rounds, 2);
        QCOMPARE(last, 1.0);
        QCOMPARE(effect.matrix(100, 20, effect.time()).map(QPointF(0, 0)), QPointF(3, 0));

        Motion::setStill(true);
        // With motion switched off, play() leaves even an effect that begins far too large in its
        // place.
        TextEffect still(KoltaTextEffect::Slam);
        still.play();
        QVERIFY(still.isAtRest());
    }

    void looks_data()
    {
        QTest::addColumn<bool>("isDark");
        QTest::newRow("dark") << true;
        QTest::newRow("light") << false;
    }

    // All sixteen, while they move
    void looks()
    {
        QFETCH(bool, isDark);
        Stage stage(QStringLiteral(
            "Grid { anchors.centerIn: parent; columns: 4; spacing: 40\n"
            "  Repeater { model: %1\n"
            "    AnimatedEffectText { text: modelData + ' 😀 Привет'; effect: modelData; isPlaying: true; font.pixelSize: 17 } } }")
            .arg("['" + koltaEffectNames().join("','") + "']"), {900, 400}, [&](QQmlEngine &engine) {
                engineObject<ThemeProvider>(&engine)->setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
            });
        for (int i = 0; i < 4; ++i) {
            pass(230);
            stage.driver.picture(QStringLiteral("text-effects-%1-%2").arg(QTest::currentDataTag()).arg(i));
        }
    }
};

QTEST_MAIN(TextEffectTest)
#include "text_effect_test.moc"
