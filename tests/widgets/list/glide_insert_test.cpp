#include "kit/manual_clock.h"
#include "list_stage.h"

using namespace std::chrono_literals;

namespace {
void arrive(ListStage &stage, const QList<PlainRow> &rows)
{
    QList<qint64> ids;
    for (const PlainRow &row : rows)
        ids.append(row.id);
    stage.list.glide().arm(int(rows.size()), ids);
    stage.model.rows += rows;
    stage.model.update();
}
}

class GlideInsertTest : public QObject
{
    Q_OBJECT

private slots:
    void simulationTakesEverySegmentHome()
    {
        GlideSimulation glide(100);
        QCOMPARE(glide.x(0), 100.0);
        const qreal half = glide.x(0.15);
        QVERIFY(half > 0 && half < 50);                         // quick at first
        glide.add(40);
        QCOMPARE(glide.x(0.15), half + 40);
        QVERIFY(!glide.isDone(0.3));
        QVERIFY(glide.x(0.3) > 0 && glide.x(0.3) < 40);
        QVERIFY(glide.isDone(0.45));
        QCOMPARE(glide.x(0.45), 0.0);
    }

    void newRowsGlideIn()
    {
        ListStage stage(100);
        const qreal before = stage.list.rowRect(98).top();
        stage.frames.clear();
        arrive(stage, {{101, 70}, {102, 30}});
        stage.nextFrame();
        QCOMPARE(stage.list.rowRect(98).top(), before);         // nothing has moved yet
        QCOMPARE(stage.list.rowRect(101).top(), 560.0);
        QVERIFY(stage.list.glide().isGliding());
        QTRY_VERIFY(!stage.list.glide().isGliding());
        stage.nextFrame();
        QCOMPARE(stage.list.rowRect(98).top(), before - 100);
        QCOMPARE(stage.list.offset(), 0.0);
        qreal last = before;
        for (const auto &frame : stage.frames) {
            QVERIFY(frame.value(98) <= last);
            last = frame.value(98);
        }
    }

    void rowsThatComeMeanwhileGlideAlong()
    {
        ListStage stage(100);
        arrive(stage, {{101, 70}});
        pass(100);
        const qreal before = stage.list.rowRect(101).top();
        arrive(stage, {{102, 90}});
        stage.nextFrame();
        QVERIFY(stage.list.rowRect(101).top() <= before);
        QVERIFY(stage.list.rowRect(101).top() > before - 60);
        QTRY_VERIFY(!stage.list.glide().isGliding());
        stage.nextFrame();
        QCOMPARE(stage.list.offset(), 0.0);
        QCOMPARE(stage.list.rowRect(102).bottom(), 560.0);
    }

    void shortListGlidesToo()
    {
        ListStage stage(2);
        const qreal before = stage.list.rowRect(2).top();
        arrive(stage, {{3, 70}});
        stage.nextFrame();
        QCOMPARE(stage.list.rowRect(2).top(), before);
        QTRY_COMPARE(stage.list.rowRect(2).top(), before - 70);
    }

    void skipsWhatCannotGlide_data()
    {
        QTest::addColumn<int>("count");
        QTest::addColumn<int>("arriving");
        QTest::addColumn<bool>("isResized");
        QTest::addColumn<bool>("isDragged");
        QTest::newRow("first rows of all") << 0 << 1 << false << false;
        QTest::newRow("missed while out of sight") << 100 << 11 << false << false;
        QTest::newRow("the window changes its size") << 100 << 1 << true << false;
        QTest::newRow("fingers take the list") << 100 << 1 << false << true;
    }

    void skipsWhatCannotGlide()
    {
        QFETCH(const int, count);
        QFETCH(const int, arriving);
        QFETCH(const bool, isResized);
        QFETCH(const bool, isDragged);
        ListStage stage(count);
        QList<qint64> skipped;
        stage.list.glide().onSkipped = [&](const QList<qint64> &ids) { skipped += ids; };
        for (int i = 0; i < arriving; ++i)                      // one by one, within one frame
            arrive(stage, {{101 + i, 70}});
        if (isResized)
            stage.list.setProperty("shorter", 100);
        if (isDragged)
            stage.list.beginDrag();
        stage.nextFrame();
        QTRY_COMPARE(skipped.size(), arriving);
        QVERIFY(!stage.list.glide().isBusy());
        QCOMPARE(stage.list.offset(), 0.0);
    }

    void bringsTheListHomeUnlessTheUserWentAway_data()
    {
        QTest::addColumn<qreal>("way");
        QTest::addColumn<bool>("comesHome");
        QTest::newRow("nudged") << 30.0 << true;
        QTest::newRow("moved away") << 200.0 << false;
    }

    void bringsTheListHomeUnlessTheUserWentAway()
    {
        QFETCH(const qreal, way);
        QFETCH(const bool, comesHome);
        ManualClock clock;
        ListStage stage(100);
        arrive(stage, {{101, 70}});
        QTRY_VERIFY(stage.list.isMoving());
        stage.list.setPointerDown(true);
        stage.list.jumpTo(way);
        clock.advance(160ms);
        pass(50);
        QCOMPARE(stage.list.offset(), way);                     // not while a pointer is on it
        stage.list.setPointerDown(false);
        clock.advance(160ms);
        QCOMPARE(stage.list.isMoving(), comesHome);
        QTRY_VERIFY(!stage.list.isMoving());
        QCOMPARE(stage.list.offset(), comesHome ? 0 : way);
    }
};

QTEST_MAIN(GlideInsertTest)
#include "glide_insert_test.moc"
