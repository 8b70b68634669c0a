#include "widgets/lottie/moving_places.h"

#include <QTest>

namespace {

class View : public MovingPlaces::View
{
public:
    explicit View(bool isYieldable) : m_isYieldable(isYieldable) {}
    bool isYieldable() const override { return m_isYieldable; }
    void setMoving(bool isMoving) override { moves = isMoving; }

    bool moves = false;

private:
    const bool m_isYieldable;
};

// So many views that have claimed a place.
std::vector<std::unique_ptr<View>> fill(MovingPlaces &places, bool areYieldable, qsizetype count = MovingPlaces::mostMoving)
{
    std::vector<std::unique_ptr<View>> views;
    for (qsizetype i = 0; i < count; ++i) {
        views.push_back(std::make_unique<View>(areYieldable));
        places.claim(*views.back());
    }
    return views;
}

} // namespace

class MovingPlacesTest : public QObject
{
    Q_OBJECT

private slots:
    void othersYield()
    {
        MovingPlaces places;
        const auto texts = fill(places, false, 2);
        const auto cells = fill(places, true, MovingPlaces::mostMoving - 2);
        View late(true), text(false);
        places.claim(late);
        QVERIFY(!late.moves);
        places.claim(text);
        QVERIFY(text.moves);
        QVERIFY(!cells.front()->moves && cells[1]->moves);

        places.claim(*cells.front());                       // who has yielded waits behind the others
        QVERIFY(!cells.front()->moves);
        places.release(text);
        QVERIFY(late.moves);
        places.release(late);
        QVERIFY(cells.front()->moves);
    }

    void textsGoFirst()
    {
        MovingPlaces places;
        const auto texts = fill(places, false);
        View cell(true), gone(false), text(false);
        places.claim(cell);
        places.claim(gone);
        places.claim(text);
        QVERIFY(!text.moves);
        places.release(gone);                               // before it was its turn
        places.release(*texts[5]);
        QVERIFY(text.moves && !cell.moves && !gone.moves);
        places.release(*texts[6]);
        QVERIFY(cell.moves);
        places.release(*texts[7]);                          // nobody waits
        View next(true);
        places.claim(next);
        QVERIFY(next.moves);
    }
};

QTEST_GUILESS_MAIN(MovingPlacesTest)
#include "moving_places_test.moc"
