#include "kit/emoji_host.h"
#include "kit/manual_clock.h"
#include "kit/window/stage.h"
#include "screens/media/media_image_provider.h"
#include "utils/text_links.h"
#include "widgets/text/text_with_trailing.h"

#include <QClipboard>
#include <QSGNode>

#include <ctime>

namespace {

// Texts with a picture service for their emoji.
struct Scene
{
    explicit Scene(const QString &content, bool isDark = false)
        : stage(content, {600, 500}, [this, isDark](QQmlEngine &engine) {
              engine.addImageProvider("media", new MediaImageProvider(emojis.cache));
              if (isDark)
                  engineObject<ThemeProvider>(&engine)->setMode(ThemeProvider::Dark);
          })
    {
    }

    RichText &text(const QString &name) { return static_cast<RichText &>(stage.driver.item(name)); }
    // Beside the character before that position of the document.
    QPointF placeOf(const QString &name, int position)
    {
        RichText &item = text(name);
        qreal x = 0;
        while (item.positionAt({x, 5}) < position && x < item.width())
            ++x;
        return item.mapToScene({x + 1, 5});
    }
    void drag(QPointF from, QPointF to)
    {
        QWindow *window = stage.window.get();
        QTest::mousePress(window, Qt::LeftButton, {}, from.toPoint());
        QTest::mouseMove(window, ((from + to) / 2).toPoint());
        QTest::mouseMove(window, to.toPoint());
        QTest::mouseRelease(window, Qt::LeftButton, {}, to.toPoint());
    }

    EmojiHost emojis{"😀👨‍👩‍👧🇷🇺1️⃣❤️"};       // no thumb
    Stage stage;
};

TextRuns styledRuns()
{
    TextRuns runs = plainRuns("Стили: ");
    for (const auto style : {&MarkupRun::bold, &MarkupRun::italic, &MarkupRun::strike, &MarkupRun::code, &MarkupRun::spoiler}) {
        TextRun run{{.text = "стиль 😀"}};
        run.*style = true;
        runs << run << TextRun{{.text = " and "}};
    }
    return runs + withLinks(TextRun{{.text = "see example.com now"}});
}

} // namespace

class RichTextTest : public QObject
{
    Q_OBJECT

private slots:
    void looks_data()
    {
        QTest::addColumn<bool>("isDark");
        QTest::newRow("light") << false;
        QTest::newRow("dark") << true;
    }

    void looks()
    {
        QFETCH(bool, isDark);
        Scene scene(R"(Column { x: 20; y: 50; spacing: 10
            RichText { text: 'Привет 😀 world 👨‍👩‍👧 👍🏽 🇷🇺 1️⃣ ❤️'; font.pixelSize: 17 }
            Text { text: 'Привет world'; font.pixelSize: 17; color: Theme.foregroundColor }
            RichText { objectName: 'styled'; width: 250; font.pixelSize: 17 }
            RichText { width: 200; maximumLineCount: 1; text: 'A long line with 😀 that does not fit here'; font.pixelSize: 14 }
            TextWithTrailing { maximumInlineWidth: 300; text: RichText { text: 'ok'; font.pixelSize: 17 }
                trailing: Text { text: '12:00'; color: 'gray'; font.pixelSize: 12 } }
            TextWithTrailing { maximumInlineWidth: 300; text: RichText { text: 'Длинный текст, которому одной строки мало, и ещё немного 😀'; font.pixelSize: 17 }
                trailing: Text { text: '12:00'; color: 'gray'; font.pixelSize: 12 } }
            RichText { objectName: 'large' }
        })", isDark);
        scene.text("styled").setRuns(styledRuns());
        TextRuns large{TextRun{{.text = "😀"}}, TextRun{{.text = "❤️"}}};
        for (TextRun &run : large) {
            run.pictureSize = 56;
            run.pictureGap = 4;
        }
        scene.text("large").setRuns(large);
        pass(500);
        scene.stage.driver.picture(isDark ? "rich_text_dark" : "rich_text");
        QCOMPARE(scene.text("large").height(), 56);
    }

    void anEndlessWordIsQuicklyBroken()
    {
        Scene scene("RichText { objectName: 'text'; maximumWidth: 300 }");
        const std::clock_t start = std::clock();            // of the processor: others may need it, too
        scene.text("text").setText(QString("a.").repeated(150'000));
        QVERIFY(std::clock() - start < 10 * CLOCKS_PER_SEC);
        QVERIFY(scene.text("text").height() > 10'000);
    }

    void partsOfADestroyedOneAreLeftAlone()
    {
        QQuickItem text, time;
        auto all = std::make_unique<TextWithTrailing>();
        all->setText(&text);
        all->setTrailing(&time);
        connect(&time, &QQuickItem::parentChanged, &time, [&time] { time.setImplicitWidth(40); });
        all.reset();
        QCOMPARE(time.implicitWidth(), 40);
        QCOMPARE(time.width(), 0);
    }

    // The time of a message: on its last line where there is room, else below; reactions under both.
    void trailingStandsOnTheLastLine_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<int>("width");                 // that there is, beyond the text's own
        QTest::addColumn<int>("below");                 // height of what is underneath
        QTest::addColumn<bool>("isInline");
        QTest::addColumn<int>("belowTop");              // under the text
        QTest::addColumn<int>("height");                // with the text's
        QTest::newRow("just enough room") << "ok" << 48 << 0 << true << 0 << 0;
        QTest::newRow("not enough") << "ok" << 46 << 0 << false << 3 << 13;
        QTest::newRow("second line is shorter") << "a longer line\nok" << 0 << 0 << true << 0 << 0;
        QTest::newRow("with low reactions") << "ok" << 200 << 10 << true << 2 << 12;
        QTest::newRow("with high ones") << "ok" << 200 << 30 << true << 4 << 34;
        QTest::newRow("beside reactions") << "ok" << 46 << 30 << false << 3 << 33;
        QTest::newRow("no text") << "" << 100 << 0 << false << 3 << 13;
    }

    void trailingStandsOnTheLastLine()
    {
        QFETCH(QString, text);
        QFETCH(int, width);
        QFETCH(int, below);
        Scene scene(R"(TextWithTrailing { objectName: 'all'
            text: RichText { objectName: 'text'; font.pixelSize: 17 }
            trailing: Rectangle { objectName: 'time'; implicitWidth: 40; implicitHeight: 10; baselineOffset: 8 }
            below: Rectangle { objectName: 'below'; implicitWidth: 30; implicitHeight: 0; height: implicitHeight }
        })");
        QQuickItem &all = scene.stage.driver.item("all"), &time = scene.stage.driver.item("time"), &under = scene.stage.driver.item("below");
        RichText &shown = scene.text("text");
        under.setImplicitHeight(below);
        shown.setText(text);
        all.setWidth(shown.implicitWidth() + width);
        QCOMPARE(time.x() + time.width(), all.width());
        QTEST(time.y() + time.height() <= shown.height(), "isInline");
        if (time.y() < shown.height())
            QCOMPARE(time.y() + 8, shown.lastLine()->baseline);
        QTEST(qRound(under.y() - shown.height()), "belowTop");
        QTEST(qRound(all.implicitHeight() - shown.height()), "height");
    }

    void selectsAcrossTexts()
    {
        Scene scene(R"(TextSelectionArea { anchors.fill: parent; Column { x: 20; y: 50; spacing: 20
            RichText { objectName: 'one'; text: 'Привет 👨‍👩‍👧!'; font.pixelSize: 17; selectable: true }
            RichText { text: '12:00' }
            RichText { objectName: 'two'; text: 'second line'; font.pixelSize: 17; selectable: true }
            RichText { objectName: 'three'; text: 'third'; font.pixelSize: 17; selectable: true }
        } })");
        scene.drag(scene.placeOf("one", 3), scene.placeOf("three", 2));
        pass(300);
        scene.stage.driver.picture("selection");
        scene.stage.driver.press(Qt::Key_C, Qt::ControlModifier);
        QCOMPARE(scene.stage.clipboard.text(), "вет 👨‍👩‍👧!\nsecond line\nth");
        QCOMPARE(QGuiApplication::clipboard()->text(QClipboard::Selection), scene.stage.clipboard.text());

        scene.drag(scene.placeOf("three", 2), scene.placeOf("two", 7));         // upwards
        scene.stage.driver.press(Qt::Key_C, Qt::ControlModifier);
        QCOMPARE(scene.stage.clipboard.text(), "line\nth");

        QTest::mouseDClick(scene.stage.window.get(), Qt::LeftButton, {}, scene.placeOf("two", 8).toPoint());
        scene.stage.driver.press(Qt::Key_C, Qt::ControlModifier);
        QCOMPARE(scene.stage.clipboard.text(), "line");
        scene.stage.driver.clickAt(scene.placeOf("one", 1));
        QVERIFY(scene.text("two").selectedText().isEmpty());
    }

    void answersClicks()
    {
        Scene scene("RichText { objectName: 'text'; x: 20; y: 50; font.pixelSize: 17 }");
        RichText &text = scene.text("text");
        TextRun secret = withLinks(TextRun{{.text = "example.com"}}).first();
        secret.spoiler = true;
        text.setRuns(plainRuns("see ") + TextRuns{secret} + plainRuns(" now"));
        QSignalSpy opened(&text, &RichText::linkActivated);
        scene.stage.driver.clickAt(scene.placeOf("text", 1));
        scene.stage.driver.clickAt(scene.placeOf("text", 8));
        QVERIFY(text.isRevealed());
        QCOMPARE(opened.size(), 0);
        scene.stage.driver.clickAt(scene.placeOf("text", 8));
        QCOMPARE(opened.value(0).value(0).toString(), "example.com");
    }

    void cutsToLines_data()
    {
        QTest::addColumn<int>("lines");
        QTest::addColumn<int>("width");
        QTest::addColumn<QString>("shown");
        QTest::newRow("fits") << 1 << 500 << "first 😀 second third line last";
        QTest::newRow("one") << 1 << 100 << "first 😀 se…";
        QTest::newRow("two") << 2 << 500 << "first 😀 second third\nline…";
        QTest::newRow("in a word") << 2 << 100 << "first 😀 second thi…";
    }

    void cutsToLines()
    {
        QFETCH(int, lines);
        QFETCH(int, width);
        Scene scene("RichText { objectName: 'text'; font.pixelSize: 17 }");
        RichText &text = scene.text("text");
        text.setMaximumLineCount(lines);
        text.setText("first 😀 second third\nline\nlast");
        const qreal whole = text.implicitWidth();
        text.setWidth(30);
        text.setWidth(width);
        text.select(0, text.length());
        QTEST(text.selectedText(), "shown");
        QCOMPARE(text.implicitWidth(), whole);
    }

    // At every width: where the cut text is shorter, it may break elsewhere.
    void cutsNeverLeaveALineTooMany()
    {
        Scene scene("RichText { objectName: 'text'; width: 300; maximumLineCount: 2; font.pixelSize: 15 }");
        RichText &text = scene.text("text");
        for (const QString &shown : {"Дарья Соколова: https://peer.test/a/long/address?" + QString("key=value&").repeated(30),
                                     QString("Donaudampfschifffahrtsgesellschaftskapitän").repeated(7)}) {
            text.setText(shown);
            text.setWidth(60);
            const qreal height = text.implicitHeight();
            for (int width = 60; width <= 700; ++width) {
                text.setWidth(width);
                QCOMPARE(text.implicitHeight(), height);
            }
        }
    }

    // A window on its way to another layout may leave a text no room at all.
    void cutsWhereThereIsNoRoom()
    {
        Scene scene("RichText { objectName: 'text'; width: 300; maximumLineCount: 2; font.pixelSize: 15 }");
        RichText &text = scene.text("text");
        text.setText("1\ntwo words\nthree");
        const qreal height = text.implicitHeight();
        for (int width = 40; width >= -40; --width)
            text.setWidth(width);
        text.setWidth(300);
        QCOMPARE(text.implicitHeight(), height);
    }

    void endlessLinesComeToAnEnd()
    {
        Scene scene("RichText { objectName: 'text'; width: 300; font.pixelSize: 17 }");
        RichText &text = scene.text("text");
        for (const char16_t lineBreak : {u'\n', u'\r', u'\u2028', u'\u2029'}) {
            text.setText(QString(100'000, lineBreak) + "end");
            QVERIFY(text.implicitHeight() < 50'000);
            text.select(0, text.length());
            QVERIFY(text.selectedText().endsWith("end"));
        }
    }

    // What changes after a frame was laid out is laid out only for the next one, and drawn for both.
    void drawsWhatChangesWhileAFrameBegins()
    {
        Scene scene("Column { RichText { text: '😀' } RichText { objectName: 'late' } }");
        const EmojiDebugLog &log = scene.stage.look.emojiPictures.log;
        QTRY_COMPARE(log.loads(), 1);
        RichText &late = scene.text("late");
        connect(scene.stage.window.get(), &QQuickWindow::afterAnimating, this, [&] { late.setText("😀"); }, Qt::SingleShotConnection);
        scene.stage.window->update();
        QTRY_VERIFY(!late.emojiRects().isEmpty());
        const QImage shown = scene.stage.window->grabWindow();
        const qreal ratio = shown.devicePixelRatio();
        const QRectF place = late.mapRectToScene(late.emojiRects().constFirst().toRectF());
        QVERIFY(shown.pixelColor((place.center() * ratio).toPoint()).saturation() > 100);
    }

    // Real emoji have their own colours, with or without a picture.
    void signsTakeTheTextsColour()
    {
        Scene scene("Rectangle { width: 300; height: 60; color: 'black'; RichText { text: '★☆✓♪'; font.pixelSize: 40; color: '#ff8000' } }");
        const auto isDrawn = [&] {
            const QImage image = scene.stage.driver.picture("signs");
            for (int left = 0; left < 4; ++left) {
                bool hasColor = false;
                for (int x = 48 * left; x < 48 * (left + 1); ++x)
                    for (int y = 0; y < 60; ++y)
                        hasColor |= image.pixelColor(x, y) == QColor("#ff8000");
                if (!hasColor)
                    return false;
            }
            return true;
        };
        QVERIFY(isDrawn());
    }

    // One request serves all texts; a picture that failed is asked for again, but not at once.
    void asksOnceForAPicture()
    {
        ManualClock clock;
        EmojiHost emojis("😀👍");
        emojis.service.on("GET", "/npm/*/img/apple/64/1f44d.png").once().answer(503);
        Stage stage("Column { Repeater { model: 5; RichText { text: '😀 😀 👍' } } RichText { objectName: 'late' } }", {500, 500},
                    [&](QQmlEngine &engine) { engine.addImageProvider("media", new MediaImageProvider(emojis.cache)); });
        const EmojiDebugLog &log = stage.look.emojiPictures.log;
        QTRY_COMPARE(log.loads() + log.failures(), 2);
        stage.driver.item("late").setProperty("text", "👍");
        pass(100);
        QCOMPARE(emojis.requests(), 2);
        clock.advance(std::chrono::seconds(31));
        stage.driver.item("late").setProperty("text", "👍!");
        QTRY_COMPARE(emojis.requests(), 3);
    }

    void showsMissingPicturesOnceThereIsAConnection()
    {
        EmojiHost emojis("😀👍");
        standin::Rule &outage = emojis.service.on("GET", "/npm/*/img/apple/64/1f44d.png").answer(503);
        Stage stage("RichText { text: '😀 👍' }", {500, 500},
                    [&](QQmlEngine &engine) { engine.addImageProvider("media", new MediaImageProvider(emojis.cache)); });
        const EmojiDebugLog &log = stage.look.emojiPictures.log;
        QTRY_COMPARE(log.loads() + log.failures(), 2);
        outage.remove();
        stage.look.emojiPictures.askAgain(stage.engine);
        QTRY_COMPARE(emojis.requests(), 3);
    }

    // The scene compares each of its nodes with all others.
    void manyStylesTakeFewNodes()
    {
        struct Drawn : RichText { using RichText::updatePaintNode; };
        Scene scene("RichText { objectName: 'text'; width: 500 }");
        TextRuns runs;
        for (int word = 0; word < 200; ++word) {
            runs << TextRun{{.text = "word "}};
            runs.last().bold = word % 2;
        }
        RichText &text = scene.text("text");
        int nodes = 0;
        connect(text.window(), &QQuickWindow::afterSynchronizing, &text, [&] {         // on the thread that draws
            const std::unique_ptr<QSGNode> node((text.*&Drawn::updatePaintNode)(nullptr, nullptr));
            nodes = node->childCount();
        }, Qt::DirectConnection);
        text.setRuns(runs);
        QTRY_VERIFY(nodes > 0);
        disconnect(text.window(), &QQuickWindow::afterSynchronizing, &text, nullptr);
        QVERIFY(nodes < 5);
    }
};

QTEST_MAIN(RichTextTest)
#include "rich_text_test.moc"
