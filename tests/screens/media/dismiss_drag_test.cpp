/*
 * Checks the drag that sends away what is shown, by driving DismissDrag directly, without a
 * window. Two tests press at the origin, move and release, in that order; the offset is read
 * before the release and the signals after it. The last test sets the offset by hand and reads the
 * scale and the background that follow from it.
 */
#include "screens/media/viewer/dismiss_drag.h"

#include <QSignalSpy>
#include <QTest>

class DismissDragTest : public QObject
{
    Q_OBJECT

private slots:
    void followsThePointer_data()
    {
        QTest::addColumn<QList<QPointF>>("way");
        QTest::addColumn<qreal>("offset");
        QTest::addColumn<bool>("isDismissed");
        QTest::addColumn<bool>("isLetGo");
        const auto row = [](const char *name, const QList<QPointF> &way, qreal offset, bool isDismissed, bool isLetGo) {
            QTest::newRow(name) << way << offset << isDismissed << isLetGo;
        };
        row("a tap", {{0, 9}}, 0, false, false);
        row("down", {{10, 30}, {10, 50}}, 20, false, true);
        // The first move decides: 25 across against 30 down is not upright enough, and going on to
        // 200 changes nothing.
        row("aslant", {{25, 30}, {25, 200}}, 0, false, false);
        // Offsets count from the move that began the drag: 110 - 10 = 100 still lets go, and 101
        // dismisses.
        row("just not far enough", {{0, 10}, {0, 110}}, 100, false, true);
        row("far enough", {{0, 10}, {0, 111}}, 101, true, false);
        row("far up", {{0, -10}, {0, -111}}, -101, true, false);
    }
    void followsThePointer()
    {
        QFETCH(QList<QPointF>, way);
        DismissDrag drag;
        QSignalSpy dismissed(&drag, &DismissDrag::dismissed), letGo(&drag, &DismissDrag::letGo);
        drag.press({});
        for (const QPointF &point : way)
            drag.move(point);
        QTEST(drag.property("offset").toReal(), "offset");
        drag.release();
        QTEST(!dismissed.isEmpty(), "isDismissed");
        QTEST(!letGo.isEmpty(), "isLetGo");
    }

    void goesOnBackWhenItWasStopped()
    {
        DismissDrag drag;
        drag.setOffset(40);
        QSignalSpy letGo(&drag, &DismissDrag::letGo);
        drag.press({});
        drag.move({50, 0});
        drag.release();
        QCOMPARE(letGo.size(), 1);
    }

    void fades()
    {
        DismissDrag drag;
        drag.setOffset(-200);
        // The sign does not matter: -200 costs half of the 0.35 that can be lost, and 900 no more
        // than all of it.
        QCOMPARE(drag.scale(), 1 - 0.35 / 2);
        drag.setOffset(900);
        QCOMPARE(drag.scale(), 0.65);
        QCOMPARE(drag.backgroundOpacity(), 0.15);
    }
};

QTEST_MAIN(DismissDragTest)
#include "dismiss_drag_test.moc"
