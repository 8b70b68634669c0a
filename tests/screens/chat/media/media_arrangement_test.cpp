/*
 * Checks how large pictures and videos are drawn in a bubble, from tables of expected values. The
 * album test lays out tiles of one shape in a width of 350 and turns the places back into rows to
 * compare them. The other tests work out a height for a width of 100 from the size the service
 * told, the shape seen earlier and, for films, the shape the player showed, and so fix which
 * source wins when they differ.
 */
#include "screens/chat/media/media_arrangement.h"
#include "screens/chat/media/media_frames.h"

#include "kit/manual_clock.h"

#include <QTemporaryDir>
#include <QTest>

// The places and heights of pictures and videos in a bubble.
class MediaArrangementTest : public QObject
{
    Q_OBJECT

private slots:
    void arrangesAlbums_data()
    {
        QTest::addColumn<int>("count");
        QTest::addColumn<double>("shape");                  // height / width of every tile
        QTest::addColumn<QStringList>("rows");              // tiles x height
        QTest::addColumn<int>("hidden");
        const auto row = [](int count, double shape, const QStringList &rows, int hidden = 0) {
            QTest::addRow("%d of %.2f", count, shape) << count << shape << rows << hidden;
        };
        row(0, 1, {});
        row(1, 2, {"1 x 700"});
        // Two tiles share 350 less a gap of 2, so each is 174 wide, and a shape of 1 makes it as
        // high. The limits below, 104 and 244, are about 0.6 and 1.4 times that width.
        row(2, 1, {"2 x 174"});
        row(2, 0.1, {"2 x 104"});                           // never flatter
        row(2, 3, {"2 x 244"});                             // nor higher
        // A tile with a row to itself has other limits: 0.2 x 350 would be 70 but becomes 175, and
        // in the next row 700 becomes 350. A single picture, as above, keeps its 700.
        row(3, 0.2, {"1 x 175", "2 x 104"});
        row(3, 2, {"1 x 350", "2 x 244"});
        row(5, 1, {"2 x 174", "3 x 115"});
        row(7, 1, {"3 x 115", "2 x 174", "2 x 174"});
        row(8, 1, {"2 x 174", "3 x 115", "3 x 115"});
        row(9, 1, {"3 x 115", "3 x 115", "3 x 115"});
        // From ten on only eight tiles are placed and the rest is counted as hidden. The row
        // heights are then 120 and 90, whatever the shape.
        row(10, 2, {"2 x 120", "3 x 90", "3 x 90"}, 2);
        row(12, 1, {"2 x 120", "3 x 90", "3 x 90"}, 4);
    }
    void arrangesAlbums()
    {
        QFETCH(int, count);
        QFETCH(double, shape);
        const auto album = MediaArrangement::collage(count, 350, [&](int, qreal width) { return shape * width; });
        QStringList rows;
        qreal bottom = 0;
        for (qsizetype i = 0; i < album.places.size();) {
            const QRectF first = album.places[i];
            qreal right = 0;
            int inRow = 0;
            // Tiles belong to one row when their tops are exactly equal, so the arrangement must
            // give a whole row the same value.
            for (; i < album.places.size() && album.places[i].top() == first.top(); ++i, ++inRow) {
                QCOMPARE(album.places[i].left(), inRow == 0 ? 0 : right + 2);
                right = album.places[i].right();
            }
            // Three tiles are 346 / 3 wide, which is no finite decimal, hence the small tolerance.
            QVERIFY(qAbs(right - 350) < 0.01);
            QCOMPARE(first.top(), rows.isEmpty() ? 0 : bottom + 2);
            bottom = first.bottom();
            rows.append(QStringLiteral("%1 x %2").arg(inRow).arg(first.height()));
        }
        QTEST(rows, "rows");
        QTEST(album.hiddenCount, "hidden");
        QCOMPARE(album.size.height(), bottom);
    }

    void knowsHeights_data()
    {
        QTest::addColumn<QSize>("told");                    // by the service
        QTest::addColumn<double>("seen");                   // width / height; 0 = never
        QTest::addColumn<double>("height");                 // at a width of 100
        QTest::newRow("nothing is known") << QSize() << 0.0 << 75.0;
        QTest::newRow("seen before") << QSize() << 0.8 << 125.0;
        QTest::newRow("told") << QSize(1000, 500) << 0.0 << 50.0;
        // Told is 2.0 and seen is 1.9: so close together, the told size stays. In the next row
        // 1.25 is too far off, and the seen shape gives 100 / 1.25 = 80.
        QTest::newRow("nearly the same") << QSize(1000, 500) << 1.9 << 50.0;
        QTest::newRow("told wrong") << QSize(1000, 500) << 1.25 << 80.0;
        QTest::newRow("turned") << QSize(1600, 800) << 0.5 << 200.0;
        QTest::newRow("told square, seen upright") << QSize(1000, 1000) << 0.5 << 200.0;
        // Here the told size wins although the shapes differ much: a square picture seen for an
        // upright one does not overrule it.
        QTest::newRow("a square copy of a tall one") << QSize(1080, 1920) << 1.0 << 100 * 1920.0 / 1080;
        // The plain result would be 1, and 10,000 in the next row; heights are kept between 25 and
        // 220.
        QTest::newRow("very wide") << QSize(1000, 10) << 0.0 << 25.0;
        QTest::newRow("very tall") << QSize(10, 1000) << 0.0 << 220.0;
    }
    void knowsHeights()
    {
        QFETCH(QSize, told);
        QFETCH(double, seen);
        ManualClock clock;
        // Declared before the preferences, so the folder is removed only after they are gone.
        QTemporaryDir folder;
        Preferences preferences(folder.filePath("settings"));
        MediaDimsCache shapes(preferences);
        Attachment file{.id = 7, .type = "image", .path = "a/b.jpg"};
        if (told.isValid()) {
            file.width = told.width();
            file.height = told.height();
        }
        if (seen > 0)
            shapes.put(file.cacheKey(), seen);
        QTEST(MediaFrames(shapes).height(file, 100), "height");
    }

    void knowsHeightsOfFilms_data()
    {
        QTest::addColumn<QSize>("told");
        QTest::addColumn<double>("seen");                   // of its still picture
        QTest::addColumn<double>("played");                 // width / height of what its player shows
        QTest::addColumn<double>("height");
        // A film of unknown shape is taken as upright, 9 to 16, which gives about 178; an unknown
        // picture gets 75.
        QTest::newRow("nothing is known") << QSize() << 0.0 << 0.0 << 100 / 0.5625;
        QTest::newRow("played") << QSize() << 0.0 << 1.25 << 80.0;
        QTest::newRow("seen before it played") << QSize() << 2.0 << 1.25 << 50.0;
        // Other than for pictures, the told 2.0 holds against a seen 1.25. Only when the player
        // shows an upright film where a wide one was told, as in the next row, does the played
        // shape win.
        QTest::newRow("told, and seen a little else") << QSize(1000, 500) << 1.25 << 1.25 << 50.0;
        QTest::newRow("on its side") << QSize(1280, 720) << 0.0 << 0.5 << 200.0;
        QTest::newRow("very tall") << QSize(10, 1000) << 0.0 << 0.0 << 220.0;
    }
    void knowsHeightsOfFilms()
    {
        QFETCH(QSize, told);
        QFETCH(double, seen);
        QFETCH(double, played);
        ManualClock clock;
        QTemporaryDir folder;
        Preferences preferences(folder.filePath("settings"));
        MediaDimsCache shapes(preferences);
        Attachment film{.id = 8, .type = "video", .path = "a/b.mp4", .thumbnail = "a/b.jpg"};
        if (told.isValid()) {
            film.width = told.width();
            film.height = told.height();
        }
        // The still picture is stored under the key of the thumbnail, not of the film.
        if (seen > 0)
            shapes.put(film.thumbnailCacheKey(), seen);
        const MediaFrames frames(shapes);
        if (played > 0)
            frames.learnFilm(film, played);
        QTEST(frames.filmHeight(film, 100), "height");
    }

    void showsNoTallBoxForAFilmThatIsBeingSent()
    {
        ManualClock clock;
        QTemporaryDir folder;
        Preferences preferences(folder.filePath("settings"));
        MediaDimsCache shapes(preferences);
        // The path is still empty and no size is known, so the height is 75 and not the 178 of
        // other unknown films.
        QCOMPARE(MediaFrames(shapes).filmHeight({.id = -8, .type = "video", .path = ""}, 100), 75);
    }
};

QTEST_MAIN(MediaArrangementTest)
#include "media_arrangement_test.moc"
