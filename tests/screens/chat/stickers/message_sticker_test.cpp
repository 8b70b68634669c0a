#include "screens/chat/stickers/message_sticker.h"
#include "screens/chat/stickers/sticker_pack_card.h"
#include "widgets/window/sticker_effects.h"

#include "config/api_config.h"

#include <QTest>

using namespace Qt::StringLiterals;

class MessageStickerTest : public QObject
{
    Q_OBJECT

    static Message sticker(const QString &path)
    {
        Message message;
        message.type = u"sticker"_s;
        message.stickerPath = path;
        return message;
    }
    static Attachment file(std::optional<int> width, std::optional<int> height)
    {
        Attachment file;
        file.type = u"sticker"_s;
        file.path = u"files/1.webp"_s;
        file.width = width;
        file.height = height;
        return file;
    }

private slots:
    void choosesWhatIsShown_data()
    {
        QTest::addColumn<Message>("message");
        QTest::addColumn<int>("kind");
        QTest::addColumn<QString>("url");
        QTest::addColumn<QSizeF>("size");

        const auto at = [](const char *path) { return ApiConfig::stickerAddress(QLatin1String(path)); };
        const QSizeF usual(150, 150);
        QTest::newRow("picture") << sticker(u"stickers/a/1/a.webp"_s) << int(MessageSticker::Picture) << at("stickers/a/1/a.webp") << usual;
        QTest::newRow("video") << sticker(u"stickers/a.webm/1/a.webm"_s) << int(MessageSticker::Picture) << at("stickers/a.gif/1/a.gif") << usual;
        QTest::newRow("film") << sticker(u"stickers/a/1/a.mp4"_s) << int(MessageSticker::Picture) << at("stickers/a/1/a.gif") << usual;
        QTest::newRow("animation") << sticker(u"stickers/a/1/a.tgs"_s) << int(MessageSticker::Animation) << at("stickers/a/1/a.tgs") << QSizeF(202.5, 202.5);
        Message adult = sticker(u"stickers/a/1/a.webp"_s);
        adult.stickerAgeRestricted = true;
        QTest::newRow("for adults") << adult << int(MessageSticker::Hidden) << QString() << usual;
        QTest::newRow("with a stranger") << sticker(u"https://stranger.example/a.tgs"_s) << int(MessageSticker::Missing) << QString() << usual;
        QTest::newRow("nothing") << sticker({}) << int(MessageSticker::Hidden) << QString() << usual;

        const auto sent = [](std::optional<int> width, std::optional<int> height) {
            Message message;
            message.attachments = {file(width, height)};
            return message;
        };
        const QString url = file({}, {}).fullUrl();
        QTest::newRow("file of unknown size") << sent({}, {}) << int(MessageSticker::File) << url << usual;
        QTest::newRow("large file") << sent(512, 256) << int(MessageSticker::File) << url << QSizeF(150, 75);
        QTest::newRow("small file") << sent(20, 80) << int(MessageSticker::File) << url << QSizeF(50, 150);
        QTest::newRow("file without a height") << sent(100, {}) << int(MessageSticker::File) << url << QSizeF(100, 100);
    }
    void choosesWhatIsShown()
    {
        QFETCH(Message, message);
        QFETCH(QString, url);
        QFETCH(QSizeF, size);
        const MessageSticker sticker = MessageSticker::of(message);
        QTEST(sticker.kind, "kind");
        QCOMPARE(sticker.url, url);
        QCOMPARE(sticker.size, size);
    }

    void placesEffects_data()
    {
        QTest::addColumn<QRectF>("sticker");
        QTest::addColumn<QRectF>("effect");                 // in a window of 1000 x 700

        QTest::newRow("in the middle") << QRectF() << QRectF(185, 35, 630, 630);
        QTest::newRow("around a sticker") << QRectF(450, 300, 100, 50) << QRectF(340, 165, 320, 320);
        QTest::newRow("in a corner") << QRectF(900, 0, 100, 100) << QRectF(680, 0, 320, 320);
        QTest::newRow("of a large sticker") << QRectF(100, 400, 300, 300) << QRectF(0, 0, 700, 700);
    }
    void placesEffects()
    {
        QFETCH(QRectF, sticker);
        QTEST(StickerEffects::placeIn({1000, 700}, sticker), "effect");
    }

    void knowsPacks()
    {
        QCOMPARE(StickerPackCard::folderOf(u"stickers/cats/2/a.webp"_s), u"cats"_s);
        QVERIFY(StickerPackCard::folderOf(u"stickers/cats/a.webp"_s).isEmpty());

        const QString usual = ApiConfig::stickerAddress(u"stickers/cats/preview_thumb.webp"_s);
        QCOMPARE(StickerPackCard::of(u"cats"_s, {}), (StickerPackCard{u"cats"_s, u"cats"_s, usual, false}));
        StickerPack pack{.name = u"Cats"_s, .previewImage = u"a/cat.tgs"_s};
        QCOMPARE(StickerPackCard::of(u"cats"_s, pack), (StickerPackCard{u"cats"_s, u"Cats"_s, usual, true}));
        pack.previewImage = u"a/cat.webp"_s;
        QCOMPARE(StickerPackCard::of(u"cats"_s, pack).previewUrl, ApiConfig::stickerAddress(pack.previewImage));
    }
};

QTEST_MAIN(MessageStickerTest)
#include "message_sticker_test.moc"
