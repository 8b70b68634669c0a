#include "list_stage.h"

#include <QSignalSpy>

namespace {
using Change = std::function<void(QList<PlainRow> &)>;

PlainRow &find(QList<PlainRow> &rows, qint64 id)
{
    return *std::find_if(rows.begin(), rows.end(), [id](const PlainRow &row) { return row.id == id; });
}

void wheel(ListStage &stage, int notches)
{
    stage.driver.turnWheel({stage.list.width() / 2, stage.list.height() / 2}, notches);
}
}
Q_DECLARE_METATYPE(Change)

class EndlessListTest : public QObject
{
    Q_OBJECT

private slots:
    void beginsAtTheNewestRow()
    {
        ListStage stage(1000);
        QCOMPARE(stage.list.rowRect(1000).bottom(), 560.0);
        QCOMPARE(stage.list.offset(), 0.0);
        QVERIFY(stage.list.builtRows().size() < 60);

        ListStage few(3);
        QCOMPARE(few.list.rowRect(3).bottom(), 560.0);         // a short list lies at the bottom, too
        wheel(few, 3);
        pass(100);
        QCOMPARE(few.list.rowRect(3).bottom(), 560.0);
    }

    void othersChangeNothingThatIsSeen_data()
    {
        QTest::addColumn<Change>("change");
        const auto row = [](const char *name, const Change &change) { QTest::newRow(name) << change; };
        row("newer rows come", [](auto &rows) { rows << PlainRow{1001, 80} << PlainRow{1002, 300}; });
        row("older rows come", [](auto &rows) {
            for (int id = -1; id > -50; --id)
                rows.prepend({id, 90});
        });
        row("both, and many", [](auto &rows) {
            for (int i = 2000; i < 2300; ++i) {
                rows.append({i, 50});
                rows.prepend({-i, 50});
            }
        });
        row("a row above grows", [](auto &rows) { find(rows, 470).height += 55; });
        row("a row below grows", [](auto &rows) { find(rows, 520).height += 55; });
        row("a row above goes", [](auto &rows) { rows.removeAt(470); });
        row("a row below goes", [](auto &rows) { rows.removeAt(520); });
        row("rows below change places", [](auto &rows) { rows.swapItemsAt(515, 519); });
        row("far rows go", [](auto &rows) { rows.remove(900, 50); rows.remove(10, 50); });
    }

    void othersChangeNothingThatIsSeen()
    {
        QFETCH(const Change, change);
        ListStage stage(1000);
        QVERIFY(stage.list.showRow(500, 260));
        stage.nextFrame();
        const auto before = stage.places();
        const QImage picture = stage.window->grabWindow();
        QVERIFY(before.contains(500));

        stage.frames.clear();
        change(stage.model.rows);
        stage.model.update();
        const auto built = stage.list.builtRows();              // also asked for before the next frame
        QVERIFY(std::any_of(built.begin(), built.end(), [](const auto &row) { return row.id == 500; }));
        QCOMPARE(stage.window->grabWindow(), picture);
        pass(100);                                      // rows out of sight are built in the meantime
        QCOMPARE(stage.window->grabWindow(), picture);
        for (const auto &frame : stage.frames)
            QCOMPARE(frame, before);
    }

    void newRowsPushTheOthersUpAtTheEnd()
    {
        ListStage stage(100);
        const qreal before = stage.list.rowRect(98).top();
        stage.model.rows.append({101, 70});
        stage.model.update();
        stage.nextFrame();
        QCOMPARE(stage.list.rowRect(98).top(), before - 70);
        QCOMPARE(stage.list.offset(), 0.0);

        stage.list.setProperty("followsEnd", false);
        stage.model.rows.append({102, 70});
        stage.model.update();
        stage.nextFrame();
        QCOMPARE(stage.list.rowRect(98).top(), before - 70);
        QCOMPARE(stage.list.offset(), 70.0);
    }

    void growsDownwardsWhereTheUserReadsOn_data()
    {
        QTest::addColumn<int>("id");
        QTest::newRow("the newest") << 100;
        QTest::newRow("with newer ones below") << 97;
    }

    void growsDownwardsWhereTheUserReadsOn()
    {
        QFETCH(const int, id);
        ListStage stage(100);
        const qreal top = stage.list.rowRect(id).top();
        stage.list.letGrow(id);
        find(stage.model.rows, id).height += 3000;
        stage.model.update();
        stage.nextFrame();
        QCOMPARE(stage.list.rowRect(id).top(), top);

        stage.list.jumpTo(0);                                   // there newer ones push it up again
        stage.nextFrame();
        stage.model.rows.append({101, 70});
        stage.model.update();
        stage.nextFrame();
        QCOMPARE(stage.list.offset(), 0.0);
    }

    // The sign of loading lies below the last row. Where a page takes its place, nothing runs after the sign.
    void newerPagesLeaveWhatIsRead_data()
    {
        QTest::addColumn<qreal>("offset");
        QTest::newRow("at the end") << 0.0;
        QTest::newRow("the sign is half seen") << 20.0;
        QTest::newRow("a little above") << 60.0;
    }

    void newerPagesLeaveWhatIsRead()
    {
        QFETCH(const qreal, offset);
        constexpr qint64 sign = 9999;
        ListStage stage(100, "followsEnd: false");
        stage.model.rows.append({sign, 40});
        stage.model.update();
        stage.nextFrame();
        stage.list.jumpTo(offset);
        stage.nextFrame();
        const qreal before = stage.list.rowRect(100).top();
        for (int id = 101; id <= 140; ++id)
            stage.model.rows.insert(stage.model.rows.size() - 1, {id, 60});
        stage.model.update();
        stage.nextFrame();
        QCOMPARE(stage.list.rowRect(100).top(), before);
        QVERIFY(stage.list.offset() > 2000);
    }

    void aRowSentFromFarAwayIsSeen()
    {
        ListStage stage(100);
        stage.list.setFollowsEnd(false);
        stage.list.jumpTo(2000);
        stage.nextFrame();
        stage.model.rows = {};                                  // back to the newest ones, and one more at once
        for (int id = 1001; id <= 1300; ++id)
            stage.model.rows.append({id, 60});
        stage.model.update();
        stage.list.setFollowsEnd(true);
        stage.list.jumpTo(0);
        stage.list.glide().arm(1, {1301});
        stage.model.rows.append({1301, 60});
        stage.model.update();
        stage.nextFrame();
        QTRY_VERIFY(!stage.list.glide().isBusy());
        stage.nextFrame();
        QCOMPARE(stage.list.rowRect(1301).bottom(), 560.0);
    }

    void rowKeepsItsDelegateWhenItsIdChanges()
    {
        ListStage stage(50);
        stage.model.rows.append({-7, 70, "sending"});
        stage.model.update();
        stage.nextFrame();
        QQuickItem *item = stage.list.rowItem(-7);
        const QImage picture = stage.window->grabWindow();

        stage.model.formerIds.insert(51, -7);
        stage.model.rows.last() = {51, 70, "sent"};
        stage.model.update();
        stage.nextFrame();
        QCOMPARE(stage.list.rowItem(51), item);
        QCOMPARE(item->property("rowText").toString(), "sent");
        QVERIFY(!stage.list.isBuilt(-7));

        stage.model.rows.append({52, 40});
        stage.model.rows.swapItemsAt(50, 51);                   // it turns out to be newer than another
        stage.model.update();
        stage.nextFrame();
        QCOMPARE(stage.list.rowItem(51), item);
        QVERIFY(stage.list.rowRect(51).top() > stage.list.rowRect(52).top());
    }

    void goesFarAndComesHome()
    {
        ListStage stage(5000);
        QVERIFY(!stage.list.animateToRow(30, 100, QEasingCurve::Linear));      // nothing to see on the way
        QVERIFY(!stage.list.showRow(9999, 260));
        QVERIFY(stage.list.showRow(30, 260));
        stage.nextFrame();
        QCOMPARE(stage.list.rowRect(30).center().y(), 300.0);
        QVERIFY(stage.list.builtRows().size() < 100);

        QTRY_VERIFY(stage.list.isBuilt(22));                    // out of sight, so a little later
        QVERIFY(stage.list.animateToRow(22, 100, QEasingCurve::Linear));
        QTRY_VERIFY(!stage.list.isMoving());
        stage.nextFrame();
        QVERIFY(std::abs(stage.list.rowRect(22).center().y() - 300) <= 1);

        QVERIFY(stage.list.showRow(1, 260));                    // the oldest can't come down to the middle
        stage.nextFrame();
        QCOMPARE(stage.list.rowRect(1).top(), 20.0);
        QCOMPARE(stage.list.offset(), stage.list.maximumOffset());

        stage.list.jumpTo(0);
        stage.nextFrame();
        QCOMPARE(stage.list.rowRect(5000).bottom(), 560.0);
        QCOMPARE(stage.list.offset(), 0.0);
    }

    void wheelMovesItAndStopsAtTheEnds()
    {
        ListStage stage(100);
        wheel(stage, 1);
        wheel(stage, 1);
        QVERIFY(stage.list.isMoving());
        QVERIFY(!stage.list.isDragged());
        QTRY_VERIFY(!stage.list.isMoving());
        QVERIFY(std::abs(stage.list.offset() - 180) <= 1);
        wheel(stage, -5);
        QTRY_VERIFY(!stage.list.isMoving());
        QCOMPARE(stage.list.offset(), 0.0);
        for (int i = 0; i < 40; ++i)
            wheel(stage, 5);
        QTRY_VERIFY(!stage.list.isMoving());
        QCOMPARE(stage.list.rowRect(1).top(), 20.0);
    }

    void keepsUpWithAWheelThatNeverRests()
    {
        ListStage stage(500);
        for (int i = 0; i < 60; ++i) {
            wheel(stage, 1);
            pass(5);
        }
        QVERIFY(stage.list.offset() > 60 * 90 / 2);
        QTRY_VERIFY(!stage.list.isMoving());
        QVERIFY(std::abs(stage.list.offset() - 60 * 90) <= 1);
    }

    void keepsOnlyRowsNearby()
    {
        ListStage stage(2000);
        const auto rows = [&] { return stage.list.childItems().constFirst()->childItems().size(); };
        for (qreal offset = 0; offset < stage.list.maximumOffset(); offset += 400) {
            stage.list.jumpTo(offset);
            stage.nextFrame();
            pass(1);                                    // what is gone is deleted a little later
            QVERIFY(rows() < 130);
        }
        QTRY_VERIFY(stage.list.isBuilt(1));
    }
};

QTEST_MAIN(EndlessListTest)
#include "endless_list_test.moc"
