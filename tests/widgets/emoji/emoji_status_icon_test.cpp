#include "kit/emoji_host.h"
#include "kit/manual_clock.h"
#include "kit/test_media.h"
#include "kit/window/stage.h"
#include "screens/media/media_image_provider.h"
#include "service/domains/emoji.h"
#include "theme/motion.h"
#include "widgets/emoji/emoji_status_icon.h"
#include "widgets/lottie/lottie_movies.h"

#include <QQmlContext>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class EmojiStatusIconTest : public QObject
{
    Q_OBJECT

    EmojiHost m_host{{}};

    EmojiStatus emoji(standin::Emoji::Kind kind)
    {
        return *EmojiStatus::fromJson(m_host.service.with([&](standin::World &world) {
            return world.emoji->emoji(world.emoji->addPack("Faces", {"😀"}, kind), 0);
        }));
    }
    std::unique_ptr<Stage> stage(const QString &content, const EmojiStatus &status)
    {
        return std::make_unique<Stage>(content, QSize(400, 200), [&](QQmlEngine &engine) {
            engine.rootContext()->setContextProperty("emoji", QVariant::fromValue(status));
            engine.addImageProvider("media", new MediaImageProvider(m_host.cache));
            engineObject<LottieMovies>(&engine)->fetch = [this](QString url) { return m_host.cache.getFile({.url = url}); };
        });
    }
    static EmojiStatusIcon &icon(Stage &stage, const char *name) { return static_cast<EmojiStatusIcon &>(stage.driver.item(name)); }

private slots:
    void cleanup()
    {
        Motion::setStill(false);
    }

    void usesTheRightFile_data()
    {
        QTest::addColumn<QString>("type");
        QTest::addColumn<QString>("webp");
        QTest::addColumn<QString>("moving");
        QTest::newRow("webp") << "webp" << QString() << "main";
        QTest::newRow("film") << "webm" << "webp" << "webp";
        QTest::newRow("film without pictures") << "webm" << QString() << "thumb";
        QTest::newRow("Lottie") << "tgs" << QString() << "main";
        QTest::newRow("another") << "png" << "webp" << "thumb";
    }

    void usesTheRightFile()
    {
        QFETCH(QString, type);
        QFETCH(QString, webp);
        const EmojiStatus status{.id = 1, .fileType = type, .url = u"main"_s, .thumbUrl = u"thumb"_s, .webpUrl = webp};
        QTEST(status.pictureUrl(true), "moving");
        QCOMPARE(status.pictureUrl(false), "thumb");
    }

    void moves_data()
    {
        QTest::addColumn<int>("kind");
        QTest::addColumn<bool>("isStill");
        QTest::addColumn<bool>("isLite");
        QTest::newRow("Lottie") << int(standin::Emoji::Moving) << false << false;
        QTest::newRow("pictures") << int(standin::Emoji::Film) << false << false;
        QTest::newRow("the desktop is still") << int(standin::Emoji::Moving) << true << false;
        QTest::newRow("lite mode") << int(standin::Emoji::Film) << false << true;
    }

    void moves()
    {
        QFETCH(int, kind);
        QFETCH(bool, isStill);
        QFETCH(bool, isLite);
        Motion::setStill(isStill);
        const auto shown = stage(u"EmojiStatusIcon { status: emoji; objectName: 'one'; size: 100 }"_s, emoji(standin::Emoji::Kind(kind)));
        shown->look.theme.setLite(isLite);
        EmojiStatusIcon &one = icon(*shown, "one");
        const auto hasPicture = [&] {
            const QImage image = shown->driver.picture("status-icon-" + QLatin1String(QTest::currentDataTag()));
            return image.pixelColor(50, 50) != image.pixelColor(150, 150);
        };
        QTRY_VERIFY(hasPicture());
        if (isStill || isLite) {
            pass(300);
            QVERIFY(!one.isMoving());
        } else {
            QTRY_VERIFY(one.isMoving());
            shown->look.theme.setLite(true);
            QTRY_VERIFY(!one.isMoving());
        }
    }

    void takesTheTextsColour()
    {
        const auto shown = stage(u"Row { EmojiStatusIcon { status: emoji; objectName: 'one'; size: 100; color: '#ff8000' }"
                                 " EmojiStatusIcon { status: emoji; objectName: 'plain'; size: 100 } }"_s, emoji(standin::Emoji::Lines));
        QTRY_VERIFY(icon(*shown, "one").isMoving() && icon(*shown, "plain").isMoving());
        const auto lines = [&](int left) {
            const QImage image = shown->driver.picture("status-icon-tinted");
            QSet<QRgb> colours;
            for (int y = 0; y < 100; ++y)
                colours.insert(image.pixel(left + 50, y));
            return colours;
        };
        QTRY_VERIFY(lines(0).contains(0xffff8000));
        QVERIFY(lines(100).contains(0xff808080));
    }

    // Its author would learn who looks at it, and when. What the service lists may lie anywhere.
    void asksNoStranger()
    {
        ScriptedMediaCache cache;
        const auto emojiAt = [](const QString &host, bool isListed, const QString &type) {
            const QString address = host + "/face." + type;
            return QVariant::fromValue(EmojiStatus{.id = 5, .emoji = u"A"_s, .fileType = type, .url = address, .thumbUrl = address, .isListed = isListed});
        };
        const QVariantList emojis{emojiAt("https://stranger.example", false, "png"), emojiAt("https://stranger.example", false, "tgs"),
                                  emojiAt("https://files.example", true, "png"), emojiAt("https://files.example", true, "tgs")};
        Stage stage(u"Row { Repeater { model: emojis; EmojiStatusIcon { status: modelData; size: 40 } } }"_s, {400, 200}, [&](QQmlEngine &engine) {
            engine.rootContext()->setContextProperty("emojis", emojis);
            engine.addImageProvider("media", new MediaImageProvider(cache));
            engineObject<LottieMovies>(&engine)->fetch = [&](QString url) { return cache.getFile({.url = url}); };
        });
        QTRY_VERIFY(cache.asked.contains("https://files.example/face.png") && cache.asked.contains("https://files.example/face.tgs"));
        QVERIFY(cache.asked.filter("stranger").isEmpty());
    }

    void showsTheTextWithoutAPicture_data()
    {
        QTest::addColumn<QString>("type");
        QTest::newRow("still") << "png";
        QTest::newRow("only an animation") << "tgs";
    }

    void showsTheTextWithoutAPicture()
    {
        QFETCH(QString, type);
        const QString address = m_host.service.origin() + "/storage/emoji/none." + type;
        const EmojiStatus missing{.id = 5, .emoji = u"A"_s, .fileType = type, .url = address, .thumbUrl = address};
        const auto shown = stage(u"EmojiStatusIcon { status: emoji; objectName: 'one'; size: 100; color: 'red' }"_s, missing);
        const auto isDrawn = [&] {
            const QImage image = shown->driver.picture("status-icon-missing");
            for (int x = 0; x < 100; ++x) {
                if (image.pixelColor(x, 50) != image.pixelColor(150, 150))
                    return true;
            }
            return false;
        };
        QTRY_VERIFY(isDrawn());
    }

    // Whoever shows the text in its place changes too.
    void takesAPictureThatComesLater()
    {
        ManualClock clock;
        const EmojiStatus status = emoji(standin::Emoji::Still);
        standin::Rule &refusal = m_host.service.on("GET", QUrl(status.thumbUrl).path()).answer(403);
        const auto shown = stage(u"Row { id: row; objectName: 'row'; property int count: 1\n"
                                 "Repeater { model: 3; Loader { active: row.count > index; sourceComponent: EmojiStatusIcon { status: emoji; size: 100 } } } }"_s, status);
        const auto picture = [&](int place) { return shown->driver.picture("status-icon-late").copy(100 * place + 5, 5, 90, 90); };
        const QImage nothing = picture(1);
        QTRY_VERIFY(picture(0) != nothing);
        shown->driver.item("row").setProperty("count", 2);
        QTRY_COMPARE(picture(1), picture(0));
        const QImage text = picture(1);
        refusal.remove();
        clock.advance(31s);
        shown->driver.item("row").setProperty("count", 3);
        QTRY_VERIFY(picture(2) != nothing && picture(2) != text);
        QTRY_COMPARE(picture(1), picture(2));
    }

    void goesWhenItsTimeIsOver()
    {
        ManualClock clock;
        EmojiStatus status = emoji(standin::Emoji::Still);
        status.expiresAt = clock.now().addSecs(90);
        const auto shown = stage(u"Row { EmojiStatusIcon { status: emoji; objectName: 'one' } Rectangle { objectName: 'next'; width: 9; height: 9 } }"_s, status);
        QCOMPARE(shown->driver.item("next").x(), 18);
        EmojiStatusIcon &one = icon(*shown, "one");
        clock.advance(90s);
        QVERIFY(one.isShown());
        clock.advance(500ms);
        QTRY_COMPARE(shown->driver.item("next").x(), 0);

        status.expiresAt = clock.now().addDays(3);
        one.setStatus(status);
        clock.advance(71h);
        QVERIFY(one.isShown());
        clock.advance(61min);
        QVERIFY(!one.isShown());
    }
};

QTEST_MAIN(EmojiStatusIconTest)
#include "emoji_status_icon_test.moc"
