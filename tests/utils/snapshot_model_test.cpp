/*
 * Checks a list model that receives whole snapshots and has to work out by itself which rows came,
 * went, moved or changed. Lines are held by shared pointers: an unchanged line is the same object
 * in both snapshots, a new version is another object with the same id. A table compares the
 * emitted signals as text, and a long random run holds the model against Qt's model tester and
 * persistent indexes. The last slot does the same for rows of plain values and counts how often
 * they are compared.
 */
#include "utils/value_rows.h"

#include <QAbstractItemModelTester>
#include <QRandomGenerator>
#include <QSignalSpy>
#include <QTest>

namespace {

struct Line
{
    qint64 id;
    // The id under which the line was shown before, or 0 for none; formerId hands it to the model.
    qint64 former = 0;
};

class Lines : public SnapshotModel<Line>
{
public:
    void show(const QList<RecordPtr> &lines)
    {
        Snapshot rows;
        // The snapshot gets addresses of the caller's own elements. The loop must therefore bind
        // by reference, and the list must live until the call is over.
        for (const RecordPtr &line : lines)
            rows.push_back(&line);
        SnapshotModel::show(rows);
    }

protected:
    qint64 formerId(const Line &line) const override { return line.former; }
};

struct Person
{
    qint64 id = 0;
    QString name;
    // Shared by all persons and never reset by itself, so a test sets it to 0 right before what it
    // measures.
    static inline int comparisons = 0;

    bool operator==(const Person &other) const
    {
        ++comparisons;
        return id == other.id && name == other.name;
    }
};

} // namespace

class SnapshotModelTest : public QObject
{
Q_OBJECT
    QMap<qint64, Lines::RecordPtr> m_lines;

    // The numbers name lines; one under 0 is a new version of the line.
    QList<Lines::RecordPtr> lines(const QList<int> &ids)
    {
        QList<Lines::RecordPtr> lines;
        for (const int id : ids) {
            // m_lines keeps the newest object of each line between calls. So 3 in two lists yields
            // the same pointer, while -3 makes a new object, again with id 3, which later calls
            // get as well.
            if (id < 0 || !m_lines.contains(id))
                m_lines.insert(std::abs(id), std::make_shared<const Line>(Line{std::abs(id)}));
            lines.append(m_lines.value(std::abs(id)));
        }
        return lines;
    }

private slots:
    void tellsEachKindOfChangeOnce_data()
    {
        QTest::addColumn<QList<int>>("before");
        QTest::addColumn<QList<int>>("after");
        QTest::addColumn<QString>("signals_");

        const QList<int> five{1, 2, 3, 4, 5};
        QTest::newRow("nothing") << five << five << "";
        QTest::newRow("one changes") << five << QList<int>{1, 2, -3, 4, 5} << "changed 2-2";
        // The move is told first and the change after it, at the new row 0.
        QTest::newRow("one changes and goes to the top") << five << QList<int>{-4, 1, 2, 3, 5} << "moved 3>0, changed 0-0";
        QTest::newRow("the top one goes far down") << five << QList<int>{2, 3, 4, 1, 5} << "moved 0>4";
        QTest::newRow("two come, together") << five << QList<int>{1, 6, 7, 2, 3, 4, 5} << "inserted 1-2";
        QTest::newRow("two go, together") << five << QList<int>{1, 4, 5} << "removed 1-2";
        // No line is left, and still this is a removal and an insertion, not a reset.
        QTest::newRow("all are others") << five << QList<int>{6, 7} << "removed 0-4, inserted 0-1";
        QTest::newRow("two to the top") << five << QList<int>{5, 3, 1, 2, 4} << "moved 4>0, moved 3>1";
    }
    void tellsEachKindOfChangeOnce()
    {
        QFETCH(QList<int>, before);
        QFETCH(QList<int>, after);
        Lines model;
        model.show(lines(before));
        QStringList told;
        const auto note = [&told](const char *what, int from, const char *sign, int to) {
            told.append(QString("%1 %2%3%4").arg(what).arg(from).arg(sign).arg(to));
        };
        // Connected after the first show, so that filling the model leaves no entries.
        connect(&model, &Lines::dataChanged, this, [&](auto from, auto to) { note("changed", from.row(), "-", to.row()); });
        connect(&model, &Lines::rowsMoved, this, [&](auto, int from, int, auto, int to) { note("moved", from, ">", to); });
        connect(&model, &Lines::rowsInserted, this, [&](auto, int from, int to) { note("inserted", from, "-", to); });
        connect(&model, &Lines::rowsRemoved, this, [&](auto, int from, int to) { note("removed", from, "-", to); });
        model.show(lines(after));
        QTEST(told.join(", "), "signals_");
    }

    void aRowOutlivesItsTemporaryId()
    {
        Lines model;
        model.show({std::make_shared<Line>(Line{1}), std::make_shared<Line>(Line{-5})});
        const QPersistentModelIndex row = model.index(1);
        model.show({std::make_shared<Line>(Line{1}), std::make_shared<Line>(Line{90, -5})});
        QCOMPARE(row.row(), 1);
        QCOMPARE(row.data(Lines::IdRole), 90);
    }

    void keepsUpWithAnyChange()
    {
        // The fixed seed makes every run the same, so a failure can be repeated.
        QRandomGenerator random(11);
        Lines model;
        QAbstractItemModelTester tester(&model, QAbstractItemModelTester::FailureReportingMode::QtTest);
        QSignalSpy resets(&model, &Lines::modelReset);
        QList<int> ids;
        for (int step = 0; step < 2000; ++step) {
            // Up to four edits. Each takes one of the ids 1 to 59 out, if it is there, and in
            // three of four cases puts it in at a random place, so it may remove, move or insert.
            // Taking it out first keeps ids without duplicates.
            for (int i = random.bounded(5); i > 0; --i) {
                const int id = random.bounded(1, 60);
                const auto place = ids.indexOf(id);
                if (place >= 0)
                    ids.removeAt(place);
                if (random.bounded(4))
                    ids.insert(random.bounded(int(ids.size()) + 1), id);
            }
            if (random.bounded(50) == 0)
                std::shuffle(ids.begin(), ids.end(), random);
            QList<int> versions = ids;
            // About one line in twenty becomes a new version; ids itself stays positive for the
            // next step.
            for (int &id : versions)
                id = random.bounded(20) ? id : -id;
            const auto expected = lines(versions);
            // Persistent indexes of all rows before the change. A line that is still shown
            // afterwards must be found at its new row through its old index.
            QMap<qint64, QPersistentModelIndex> followed;
            for (int row = 0; row < model.rowCount(); ++row)
                followed.insert(model.at(row)->id, model.index(row));
            model.show(expected);
            QCOMPARE(model.rowCount(), expected.size());
            for (int row = 0; row < model.rowCount(); ++row) {
                QCOMPARE(model.at(row), expected.at(row));
                if (followed.contains(model.at(row)->id))
                    QCOMPARE(followed.value(model.at(row)->id).row(), row);
            }
        }
        QCOMPARE(resets.count(), 0);
    }

    void valuesKeepTheirRowsInALongList()
    {
        constexpr int count = 2000;
        QList<Person> people{{0, "Anna"}, {0, "Boris"}};            // two whose ids nobody knows
        for (int i = 1; i <= count; ++i)
            people.append({i, "Vera"});
        ValueRows<Person> rows;
        QVERIFY(rows.show(people));
        // The same list again is no change, and show says so.
        QVERIFY(!rows.show(people));
        const auto boris = rows.at(1), last = rows.at(count + 1);
        people.removeFirst();
        Person::comparisons = 0;
        QVERIFY(rows.show(people));
        // Without Anna every row moves up by one. Comparing each of the 2001 people with many
        // others would take far more than these 4000 comparisons.
        QVERIFY2(Person::comparisons < 2 * count, qPrintable(QString::number(Person::comparisons)));
        // Boris came from row 1 and shares the id 0 with Anna, so the id alone cannot tell which
        // of the two is left.
        QCOMPARE(rows.at(0), boris);
        QCOMPARE(rows.at(count), last);
    }
};

QTEST_GUILESS_MAIN(SnapshotModelTest)
#include "snapshot_model_test.moc"
