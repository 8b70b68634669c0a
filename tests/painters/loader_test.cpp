#include "kit/window/stage.h"
#include "painters/hex_progress_painter.h"

// Looks at single points of the hexagon's outline.
class LoaderTest : public QObject
{
    Q_OBJECT

private slots:
    void drawsTheGivenPart_data()
    {
        QTest::addColumn<QString>("part");
        QTest::addColumn<QString>("sides");        // clockwise from the top corner: colour of each side's middle
        QTest::newRow("nothing") << "from: 0; to: 0" << "------";
        QTest::newRow("half") << "from: 0; to: 0.5" << "###---";
        QTest::newRow("all") << "from: 0; to: 1" << "######";
        QTest::newRow("past the top") << "from: 0.85; to: 1.15" << "#----#";
    }

    void drawsTheGivenPart()
    {
        QFETCH(QString, part);
        QFETCH(QString, sides);
        Stage stage(QStringLiteral("Rectangle { anchors.fill: parent; color: 'black'; HexProgressPainter {"
                                   "width: 200; height: 100; colors: ['white', 'white']; trackColor: 'blue'; %1 } }").arg(part));
        const QImage image = stage.window->grabWindow();
        const qreal apothem = (100 - 3) / 2.0 * std::cos(M_PI / 6);
        QString seen;
        for (int side = 0; side < 6; ++side) {
            const qreal angle = (side + 0.5) * M_PI / 3;
            const QColor color = image.pixelColor(int(100 + std::sin(angle) * apothem), int(50 - std::cos(angle) * apothem));
            seen += color.red() > 200 ? u'#' : color.blue() > 150 ? u'-' : u'?';
        }
        QCOMPARE(seen, sides);
    }

    void restsWhileNothingOfTheWindowIsSeen()
    {
        Stage stage(QStringLiteral("HoneycombLoader { objectName: 'loader'; size: 48 }"));
        const auto *stroke = stage.driver.item(QStringLiteral("loader")).findChild<HexProgressPainter *>();
        QVERIFY(stroke);
        const auto moves = [&] {
            const QVariant before = stroke->property("from");
            pass(100);
            return stroke->property("from") != before;
        };
        QVERIFY(moves());
        stage.look.attendance.setSeen(false);
        QVERIFY(!moves());
        stage.look.attendance.setSeen(true);
        QVERIFY(moves());
    }
};

QTEST_MAIN(LoaderTest)
#include "loader_test.moc"
