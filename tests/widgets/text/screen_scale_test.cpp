#include "kit/window/stage.h"

#include <QtMath>

// On a screen whose pixels are no whole part of the program's unit.
class ScreenScaleTest : public QObject
{
    Q_OBJECT

public:
    static void initMain() { qputenv("QT_SCALE_FACTOR", "1.5"); }

private slots:
    // Every second of these lies between two pixels, in both directions.
    void wordsLookAlikeEverywhere()
    {
        Stage stage("Item { Repeater { model: 20; Label { x: 5 + index; y: 5 + 21 * index; text: 'Анна Орлова: Садовая, 14'; font.pixelSize: 15 } } }", {300, 500});
        const QImage image = stage.driver.picture("scaled_words");
        const auto word = [&](int index) { return image.copy(qCeil(1.5 * (5 + index)), qCeil(1.5 * (5 + 21 * index)), 300, 30); };
        for (int index = 1; index < 20; ++index)
            QCOMPARE(word(index), word(0));
    }
};

QTEST_MAIN(ScreenScaleTest)
#include "screen_scale_test.moc"
