/*
 * Checks how a sticker becomes something to look at. The first test feeds StickerLook with
 * combinations of files and compares kind, address and emoji; the second moves the focus through a
 * strip of tabs that is too narrow for them; the last puts looks from a test service, and some
 * whose files are lost, into real tiles, to see which of them play and which one answers a click.
 */
#include "config/api_config.h"
#include "screens/emoji/sticker_look.h"

#include "screens/home/home_window.h"
#include "service/domains/stickers.h"
#include "widgets/lottie/lottie_picture.h"

using namespace Qt::StringLiterals;

class StickerTileTest : public QObject
{
    Q_OBJECT

private slots:
    void choosesWhatIsShown_data()
    {
        QTest::addColumn<QString>("files");                 // type, file, thumbnail, GIF
        QTest::addColumn<int>("kind");
        QTest::addColumn<QString>("shown");
        QTest::addColumn<QString>("emoji");

        QTest::newRow("an animation, though it has a thumbnail") << u"tgs a.tgs a.webp -"_s << int(StickerLook::Animation) << u"a.tgs"_s << u"❌"_s;
        QTest::newRow("a picture that also moves") << u"webp a.webp b.webp a.gif"_s << int(StickerLook::Picture) << u"a.gif"_s << u"?"_s;
        QTest::newRow("a smaller picture") << u"webp a.webp b.webp -"_s << int(StickerLook::Picture) << u"b.webp"_s << u"?"_s;
        QTest::newRow("a picture") << u"webp a.webp - -"_s << int(StickerLook::Picture) << u"a.webp"_s << u"?"_s;
        // The emoji follows what is shown and not the type of the file: a webm shown by its a.tgs
        // gets ❌, as a tgs does, while a webm alone gets 🎨.
        QTest::newRow("an animation as its thumbnail") << u"webm a.webm a.tgs -"_s << int(StickerLook::Animation) << u"a.tgs"_s << u"❌"_s;
        QTest::newRow("a video") << u"webm a.webm - -"_s << int(StickerLook::Emoji) << u"a.webm"_s << u"🎨"_s;
    }
    void choosesWhatIsShown()
    {
        QFETCH(QString, files);
        QFETCH(int, kind);
        QFETCH(QString, shown);
        QFETCH(QString, emoji);
        // Each "-" turns into an empty part: "webm a.webm - -" gives webm, a.webm and two empty
        // ones. A row therefore needs all four fields, and its file names may hold no dash.
        const QStringList parts = files.replace(u'-', QString()).split(u' ');
        const auto path = [&](int i) { return parts[i].isEmpty() ? QString() : parts[i]; };
        Sticker sticker{.filePath = path(1), .thumbnailPath = path(2), .gifPath = path(3), .fileType = parts[0]};
        const StickerLook look = StickerLook::of(sticker);
        QCOMPARE(look.kind, kind);
        QCOMPARE(look.url, ApiConfig::stickerAddress(shown));
        QCOMPARE(look.emoji, emoji);
        // An emoji of the sticker's own goes before the one chosen by its look.
        sticker.emoji = u"😎"_s;
        QCOMPARE(StickerLook::of(sticker).emoji, u"😎"_s);
    }

    void arrowKeysBringTabsIntoSight()
    {
        Stage stage(QStringLiteral("PanelStrip { objectName: 'strip'; y: 60; width: 200; height: 48; inset: 6\n"
            "Repeater { model: 12; PanelTab { objectName: 'tab' + index; label: 'x' } } }"), {500, 500});
        const QQuickItem &strip = stage.driver.item(u"strip"_s);
        // Taken once, since the strip itself stays where it is; the tabs are mapped anew after
        // each key because they scroll beneath it.
        const QRectF sight = strip.mapRectToScene(strip.boundingRect());
        stage.driver.press(Qt::Key_Tab);
        for (const Qt::Key key : {Qt::Key_Right, Qt::Key_Left}) {
            // Twelve tabs are eleven steps from one end to the other, first to the right and then
            // back.
            for (int i = 0; i < 11; ++i) {
                stage.driver.press(key);
                const QQuickItem *tab = stage.window->activeFocusItem();
                QVERIFY(tab->objectName().startsWith(u"tab"_s));
                QVERIFY(sight.contains(tab->mapRectToScene(tab->boundingRect())));
            }
        }
    }

    void showsStickers_data()
    {
        QTest::addColumn<bool>("isDark");
        QTest::newRow("dark") << true;
        QTest::newRow("light") << false;
    }
    void showsStickers()
    {
        QFETCH(bool, isDark);
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Anna"_s);
        HomeWindow home(service, anna, {360, 290});
        home.stage.look.themeProvider.setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        QVariantList looks;
        service.with([&](standin::World &world) {
            // The order fixes the numbers of the tiles: 0 to 4 are static, 5 to 9 animated, 10 to
            // 14 videos, and the three lost ones follow as 15 to 17.
            for (const char *type : {"static", "animated", "video"}) {
                const standin::Id pack = world.stickers->addPack(type, type, type, 5);
                for (int i = 0; i < 5; ++i)
                    looks << QVariant::fromValue(StickerLook::of(Sticker::fromJson(world.stickers->sticker(pack, i))));
            }
        });
        // No pack "none" was added to the service, so these three show what a tile makes of a file
        // that can't be had.
        Sticker lost{.filePath = u"stickers/none/1/a.tgs"_s, .emoji = u"😎"_s, .fileType = u"tgs"_s};
        looks << QVariant::fromValue(StickerLook::of(lost));
        lost.fileType = u"webp"_s;
        lost.filePath = u"stickers/none/1/a.webp"_s;
        looks << QVariant::fromValue(StickerLook::of(lost));
        lost.filePath = u"stickers/none/1/a.webm"_s;
        looks << QVariant::fromValue(StickerLook::of(lost));

        home.screen().setProperty("source", Stage::file(u"screens/emoji/Tiles.qml"_s));
        QQuickItem &tiles = home.driver().item(u"tiles"_s);
        // Comes after the source has been set, since the item belongs to that file.
        tiles.setProperty("looks", looks);
        const auto isPlaying = [&](int index) {
            const auto pictures = home.driver().item(u"tile%1"_s.arg(index)).findChildren<LottiePicture *>();
            return !pictures.isEmpty() && pictures.first()->isShown();
        };
        for (int i = 5; i < 10; ++i)
            QTRY_VERIFY(isPlaying(i));
        // Asked after the animated tiles are known to play, so that a "no" here doesn't just mean
        // that nothing has started yet.
        QVERIFY(!isPlaying(0));
        pass(600);
        home.driver().picture(u"sticker-tiles-"_s + QLatin1String(QTest::currentDataTag()));
        home.driver().click(u"tile7"_s);
        QCOMPARE(tiles.property("pressed").toInt(), 7);
    }
};

QTEST_MAIN(StickerTileTest)
#include "sticker_tile_test.moc"
