/*
 * Checks how an edited photo is painted, along with the history of edits and the dragging of a
 * crop frame. A PhotoPainter is opened first, and the size it returns makes the frame of a
 * PhotoEdit; paint() then gives tiles to lay over the picture from before, and jpeg() the finished
 * file. The longest test takes one painter through a chain of random edits and holds it against a
 * fresh one at each step, since what a painter keeps between calls can go stale. Other tests
 * measure pixels, sizes or widths in small pictures made for the purpose.
 */
#include "platform/jpeg_file.h"
#include "screens/media/editor/caption.h"
#include "screens/media/editor/edit_history.h"
#include "screens/media/editor/photo_crop.h"
#include "screens/media/editor/photo_painter.h"
#include "screens/media/editor/rubbed_mark.h"
#include "service/samples/picture.h"

#include <QColorSpace>
#include <QRandomGenerator>
#include <QTest>

using namespace Qt::StringLiterals;

// A photo that is painted as it was edited, without a window.
class PhotoPainterTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_files;
    QString m_photo;                            // of 600 x 400
    // Smaller than the photo, so that positions in the photo and in the painted picture differ.
    static constexpr QSize s_bounds{500, 500};

    // Pictures of different sizes count as 255, the worst there is, so they fail whatever limit a
    // test sets.
    static int difference(const QImage &one, const QImage &other)      // the largest, of any channel
    {
        if (one.size() != other.size())
            return 255;
        int largest = 0;
        for (int y = 0; y < one.height(); ++y) {
            for (int x = 0; x < one.width(); ++x) {
                const QRgb a = one.pixel(x, y), b = other.pixel(x, y);
                largest = std::max({largest, std::abs(qRed(a) - qRed(b)), std::abs(qGreen(a) - qGreen(b)), std::abs(qBlue(a) - qBlue(b))});
            }
        }
        return largest;
    }
    // The screen has to be the one on which the painter's earlier tiles were drawn. Only a whole
    // photo starts it anew, with pixels that are undefined until the tiles cover them; otherwise
    // the tiles replace just the places that changed.
    static void show(QImage &screen, const PaintedPhoto &photo)        // as the window does
    {
        if (photo.isWhole)
            screen = QImage(photo.size, QImage::Format_RGB32);
        QPainter painter(&screen);
        for (const PhotoTile &tile : photo.tiles)
            painter.drawImage(QRectF(tile.place), tile.pixels, tile.part);
    }
    static QPainterPath scribble(QRandomGenerator &random)
    {
        // From -20 to 619 across and from -20 to 419 down, so that lines also run over the photo's
        // edges.
        const auto point = [&] { return QPointF(random.bounded(640) - 20, random.bounded(440) - 20); };
        QPainterPath path(point());
        for (int i = 0; i < 4; ++i)
            path.quadTo(point(), point());
        return path;
    }
    // Of five cases two are hidden parts, one is a caption and two are strokes. About half of the
    // colors are translucent, so a place that is painted twice by mistake gets a visibly wrong
    // color.
    static PhotoMarkPtr randomMark(QRandomGenerator &random)
    {
        const QColor color = QColor::fromHsv(random.bounded(360), 200, 220, random.bounded(2) ? 255 : 120);
        const QRectF area(random.bounded(500), random.bounded(300), 40 + random.bounded(90), 30 + random.bounded(60));
        switch (random.bounded(5)) {
        case 0: return std::make_shared<HiddenPart>(area, HiddenPart::InCells, 8);
        case 1: return std::make_shared<HiddenPart>(area, HiddenPart::Softened, 8);
        case 2: {
            CaptionWords words;
            words.text = u"Перевал 😀\nутро"_s;
            words.hasPlate = random.bounded(2);
            words.color = color;
            return std::make_shared<Caption>(words, QTransform().translate(area.x(), area.y()).rotate(random.bounded(360)));
        }
        default: return std::make_shared<Stroke>(scribble(random), QPen(color, 3 + random.bounded(20), Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        }
    }

private slots:
    void initTestCase()
    {
        m_photo = m_files.filePath("photo.png");
        QFile file(m_photo);
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(standin::picture(3, 600, 400));
    }

    // However one gets there, step by step: the screen, a fresh start and the file show the same.
    void savesWhatTheScreenShows()
    {
        // A fixed seed: each run takes the same steps, so a failing one can be reached again.
        QRandomGenerator random(7);
        PhotoPainter painter(m_photo, s_bounds);
        PhotoEdit edit{.frame = PhotoFrame::whole(painter.open())};
        QCOMPARE(edit.frame.size(), QSize(600, 400));
        QImage screen;
        for (int step = 0; step < 60; ++step) {
            switch (random.bounded(12)) {
            case 0: edit.frame.turn(random.bounded(4)); break;
            case 1: edit.frame.mirror(); break;
            // At most 199 + 399 = 598 across and 149 + 249 = 398 down, so the part stays within
            // the photo's 600 x 400.
            case 2: edit.frame.part = QRect(random.bounded(200), random.bounded(150), 200 + random.bounded(200), 100 + random.bounded(150)); break;
            case 3: edit.tuning.amounts[random.bounded(PhotoTuning::kinds)] = random.bounded(1.0); break;
            case 4: edit.filter = random.bounded(43); break;
            case 5: edit.blur = random.bounded(3) * 0.2; break;
            case 6:
                if (!edit.marks.isEmpty())
                    edit.marks.removeAt(random.bounded(edit.marks.size()));
                break;
            case 7: {
                // One rubbing is offered to all marks. Those that are not a RubbedMark, and those
                // for which without() returns null, stay as they are; the others are replaced by
                // what is left of them.
                const auto rubbing = std::make_shared<const Rubbing>(Rubbing{scribble(random), 25});
                for (PhotoMarkPtr &mark : edit.marks) {
                    const auto *rubbed = dynamic_cast<const RubbedMark *>(mark.get());
                    if (const PhotoMarkPtr rest = rubbed ? rubbed->without(rubbing) : nullptr)
                        mark = rest;
                }
                break;
            }
            default: edit.marks.append(randomMark(random));
            }
            show(screen, painter.paint(edit, 0));
            PhotoPainter fresh(m_photo, s_bounds);
            fresh.open();
            QImage anew;
            show(anew, fresh.paint(edit, 0));
            if (const int worst = difference(screen, anew); worst > 2) {
                screen.save("/tmp/screen.png");
                anew.save("/tmp/anew.png");
                QFAIL(qPrintable(u"step %1 leaves something behind: %2"_s.arg(step).arg(worst)));
            }
        }
        // The limit is 4 here and 2 above, because a JPEG rounds colors even at quality 100.
        const QImage saved = QImage::fromData(painter.jpeg(edit, 100), "JPEG");
        QVERIFY2(difference(screen, saved) <= 4, qPrintable(QString::number(difference(screen, saved))));
    }

    // A brush that goes on is painted only where it is new.
    void drawsOnWithoutPaintingAllAnew()
    {
        PhotoPainter painter(m_photo, {2000, 2000});
        PhotoEdit edit{.frame = PhotoFrame::whole(painter.open())};
        QImage screen;
        show(screen, painter.paint(edit, 0));
        QPainterPath path({20, 20});
        for (int i = 1; i < 90; ++i) {
            path.quadTo(i * 6, 20 + i * 3, i * 6 + 3, 22 + i * 3);
            // Each round has a new Stroke whose path is one curve longer, so the painter has to
            // find out by itself that it goes on from the last one. The color is translucent: if
            // old and new parts were painted over each other, the comparison at the end would show
            // it.
            edit.marks = {std::make_shared<Stroke>(path, QPen(QColor(255, 0, 0, 100), 12, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin))};
            const PaintedPhoto photo = painter.paint(edit, 0);
            QVERIFY(!photo.isWhole && photo.tiles.size() <= 4);
            show(screen, photo);
        }
        PhotoPainter fresh(m_photo, {2000, 2000});
        fresh.open();
        QImage anew;
        show(anew, fresh.paint(edit, 0));
        QVERIFY(difference(screen, anew) <= 2);
    }

    // What lies in the photo's corner is found where its frame says.
    void turnsAndMirrors_data()
    {
        QTest::addColumn<QString>("steps");     // Left, Mirror
        for (const char *steps : {"", "L", "LL", "LLL", "M", "LM", "ML", "LLM", "MLLL", "LMLM"})
            QTest::newRow(steps) << QString(steps);
    }
    void turnsAndMirrors()
    {
        QFETCH(QString, steps);
        QImage photo(300, 200, QImage::Format_RGB32);
        photo.fill(Qt::white);
        QPainter(&photo).fillRect(0, 0, 60, 40, Qt::red);
        const QString path = m_files.filePath("corner.png");
        photo.save(path);
        PhotoPainter painter(path, {150, 150});
        PhotoEdit edit{.frame = PhotoFrame::whole(painter.open())};
        // Turned and mirrored by QImage itself, so that the frame's arithmetic is checked against
        // something independent of it.
        QImage expected = photo;
        for (const QChar step : steps) {
            if (step == u'L') {
                edit.frame.turn(-1);
                expected = expected.transformed(QTransform().rotate(-90));
            } else {
                edit.frame.mirror();
                expected = expected.mirrored(true, false);
            }
        }
        const QImage seen = QImage::fromData(painter.jpeg(edit, 100));
        QCOMPARE(seen.size(), boundedSize(expected.size(), {150, 150}));
        // A point inside the red corner. Unturned it maps to (10, 7.5), as 300 x 200 shrinks to
        // 150 x 100; the last line doubles it, because expected keeps the full size.
        const QPointF inCorner = edit.frame.onto(seen.size()).map(QPointF(20, 15));
        QVERIFY(qRed(seen.pixel(inCorner.toPoint())) > 240 && qGreen(seen.pixel(inCorner.toPoint())) < 20);
        QCOMPARE(expected.pixelColor((inCorner * 2).toPoint()), QColor(Qt::red));
    }

    void hidesForGood()
    {
        QImage photo(400, 200, QImage::Format_RGB32);
        photo.fill(Qt::white);
        // Black and white stripes, each 2 wide: if nothing were hidden, the row that is read below
        // would range from about 0 to 255.
        for (int x = 0; x < 400; x += 4)
            QPainter(&photo).fillRect(x, 0, 2, 200, Qt::black);
        const QString path = m_files.filePath("stripes.png");
        photo.save(path);
        for (const auto way : {HiddenPart::InCells, HiddenPart::Softened}) {
            PhotoPainter painter(path, {2000, 2000});
            PhotoEdit edit{.frame = PhotoFrame::whole(painter.open())};
            edit.marks = {std::make_shared<HiddenPart>(QRectF(100, 50, 200, 100), way, 12)};
            const QImage seen = QImage::fromData(painter.jpeg(edit, 100));
            int darkest = 255, lightest = 0;
            for (int x = 110; x < 290; ++x) {
                darkest = std::min(darkest, qGray(seen.pixel(x, 100)));
                lightest = std::max(lightest, qGray(seen.pixel(x, 100)));
            }
            QVERIFY2(lightest - darkest < 60, qPrintable(u"%1 to %2"_s.arg(darkest).arg(lightest)));
            // Outside the hidden part the stripes have to stay sharp: columns 40 and 41 are a
            // black one.
            QVERIFY(qGray(seen.pixel(41, 100)) < 20);
        }
    }

    // The letters' font has a heart, too: a white one.
    void keepsTheColorsOfPhones()
    {
        QImage photo(60, 40, QImage::Format_RGB32);
        photo.fill(Qt::red);
        // The blur makes the painter work on the pixels, and its file must still carry the Display
        // P3 profile: without it the same numbers would be shown as other colors.
        photo.setColorSpace(QColorSpace::DisplayP3);
        const QString path = m_files.filePath("phone.jpg");
        QVERIFY(photo.save(path));
        PhotoPainter painter(path, s_bounds);
        const PhotoEdit edit{.frame = PhotoFrame::whole(painter.open()), .blur = 0.5};
        QCOMPARE(QImage::fromData(painter.jpeg(edit, 90)).colorSpace(), QColorSpace(QColorSpace::DisplayP3));
    }

    void keepsJoinedEmojiWhole()
    {
        const auto widthOf = [](const QString &text) {
            CaptionWords words;
            words.text = text;
            return Caption(words, {}).size().width();
        };
        // Each of these is several code points that are drawn as one picture. Kept whole, it is as
        // wide as a single emoji, while the family taken apart would be three. The same has to
        // hold after letters, where the line mixes both.
        for (const QString &emoji : {u"1️⃣"_s, u"❤️‍🔥"_s, u"🏳️‍🌈"_s, u"👨‍👩‍👧"_s, u"👍🏽"_s, u"🇷🇺"_s}) {
            QCOMPARE(widthOf(emoji), widthOf(u"😀"_s));
            QCOMPARE(widthOf(u"Ура "_s + emoji), widthOf(u"Ура 😀"_s));
        }
    }

    void showsEmojiInTheirColors()
    {
        for (const bool isEmoji : {false, true}) {
            CaptionWords words;
            words.text = u"❤️"_s;
            words.isEmoji = isEmoji;
            QImage picture(100, 100, QImage::Format_RGB32);
            picture.fill(Qt::black);
            QPainter painter(&picture);
            Caption(words, QTransform::fromTranslate(50, 50)).paint(painter, picture, picture.rect());
            const QColor middle = picture.pixelColor(50, 50);
            // A white heart has as much blue as red and fails; so does the black ground if nothing
            // is painted, as 0 > 0 is false.
            QVERIFY2(middle.red() > 2 * middle.blue(), qPrintable(middle.name()));
        }
    }

    void opensNothingElse_data()
    {
        QTest::addColumn<QByteArray>("content");
        QTest::newRow("no picture") << QByteArray("<svg xmlns='http://www.w3.org/2000/svg'/>");
        QTest::newRow("empty") << QByteArray();
        QImage tiny(8, 8, QImage::Format_RGB32);
        tiny.fill(Qt::red);
        QByteArray huge = jpegOf(tiny, 90);
        // FFC0 begins the frame header of a baseline JPEG. Its 2 bytes, 2 of length and 1 of
        // precision come before height and width, hence the 5; those take 2 bytes each, and
        // hexadecimal 7530 is 30000.
        const qsizetype size = huge.indexOf(QByteArray::fromHex("ffc0")) + 5;
        huge.replace(size, 4, QByteArray::fromHex("75307530"));         // says that it is 30000 pixels wide and high
        QTest::newRow("huge") << huge;
        QTest::newRow("torn") << standin::picture(1, 400, 300).left(60);
    }
    void opensNothingElse()
    {
        QFETCH(QByteArray, content);
        QFile file(m_files.filePath("other.png"));
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(content);
        file.close();
        PhotoPainter painter(file.fileName(), s_bounds);
        QVERIFY(painter.open().isEmpty());
    }

    void remembersSteps()
    {
        const auto blurred = [](qreal blur) { return PhotoEdit{.blur = blur}; };
        EditHistory history({}, 3);
        history.add({});                        // nothing has changed
        QVERIFY(!history.canUndo());
        history.add(blurred(0.1));
        history.beginTool();
        QVERIFY(!history.canUndo());            // what was before is not the tool's
        history.add(blurred(0.2));
        history.add(blurred(0.3));
        history.undo();
        QCOMPARE(history.current().blur, 0.2);
        // Goes back to 0.1, the state in which the tool began, but keeps its steps ahead for redo:
        // 0.2, then 0.3.
        history.endTool(false);
        QCOMPARE(history.current().blur, 0.1);
        history.redo();
        history.redo();
        QCOMPARE(history.current().blur, 0.3);  // nothing is lost by going back
        // The states are now the empty one, 0.1, 0.2, 0.3 and 0.4, which makes four steps. With
        // room for 3 the empty one drops out, and nine undos stop at 0.1.
        history.add(blurred(0.4));
        for (int i = 0; i < 9; ++i)
            history.undo();
        QCOMPARE(history.current().blur, 0.1);  // the fourth step back is forgotten
    }

    void dragsTheFrame_data()
    {
        QTest::addColumn<Qt::Edges>("edges");
        QTest::addColumn<QPointF>("by");
        QTest::addColumn<qreal>("proportion");
        QTest::addColumn<QRectF>("expected");
        // The rows start from a frame at (100, 100) of 100 x 100, in a photo of 400 x 300, and no
        // side gets below 20.
        const Qt::Edges none, corner = Qt::RightEdge | Qt::BottomEdge, first = Qt::LeftEdge | Qt::TopEdge;
        QTest::newRow("moved") << none << QPointF(10, -20) << 0.0 << QRectF(110, 80, 100, 100);
        QTest::newRow("moved too far") << none << QPointF(900, -900) << 0.0 << QRectF(300, 0, 100, 100);
        QTest::newRow("one edge") << Qt::Edges(Qt::LeftEdge) << QPointF(30, 500) << 0.0 << QRectF(130, 100, 70, 100);
        // The pull of 300 would carry the left edge beyond the right one at 200; it stops at 180,
        // with 20 left.
        QTest::newRow("edge past the other") << Qt::Edges(Qt::LeftEdge) << QPointF(300, 0) << 0.0 << QRectF(180, 100, 20, 100);
        QTest::newRow("corner out of the photo") << corner << QPointF(900, 900) << 0.0 << QRectF(100, 100, 300, 200);
        // The larger of the two pulls counts: 100 + 50 makes both sides 150.
        QTest::newRow("square") << corner << QPointF(50, 10) << 1.0 << QRectF(100, 100, 150, 150);
        QTest::newRow("square out of the photo") << corner << QPointF(900, 900) << 1.0 << QRectF(100, 100, 200, 200);
        // The opposite corner stays at (200, 200), and the larger pull, 50 upwards, sets both
        // sides.
        QTest::newRow("square from the first corner") << first << QPointF(-20, -50) << 1.0 << QRectF(50, 50, 150, 150);
        QTest::newRow("square, tiny") << corner << QPointF(-900, -900) << 1.0 << QRectF(100, 100, 20, 20);
        // 160 wide at 2 to 1 means 80 high, spread evenly about the middle at 150: from 110 to
        // 190.
        QTest::newRow("wide, by its edge") << Qt::Edges(Qt::RightEdge) << QPointF(60, 0) << 2.0 << QRectF(100, 110, 160, 80);
    }
    void dragsTheFrame()
    {
        QFETCH(Qt::Edges, edges);
        QFETCH(QPointF, by);
        QFETCH(qreal, proportion);
        QFETCH(QRectF, expected);
        const QRectF frame(100, 100, 100, 100), bounds(0, 0, 400, 300);
        QCOMPARE(draggedFrame(frame, edges, by, bounds, proportion, 20), expected);
    }
};

QTEST_MAIN(PhotoPainterTest)
#include "photo_painter_test.moc"
