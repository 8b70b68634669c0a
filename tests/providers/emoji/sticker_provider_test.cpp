#include "providers/emoji/sticker_provider.h"

#include "config/api_config.h"
#include "kit/test_client.h"
#include "service/domains/stickers.h"
#include "service/service.h"

using namespace Qt::StringLiterals;

class StickerProviderTest : public QObject
{
    Q_OBJECT

    struct Scene                                            // Anna has two packs and could have a third
    {
        standin::Service service;
        standin::Id anna = (service.start(), service.addUser("Anna"));
        standin::Id discs = add(u"Discs"_s, u"discs"_s, "static"), cats = add(u"Funny Cats 2 Pack"_s, u"set_9"_s, "animated");
        standin::Id films = add(u"Кино"_s, u"films"_s, "video");
        TestClient client{service.origin(), service.issueToken(anna)};
        StickerProvider stickers{client.api};

        Scene()
        {
            for (const standin::Id pack : {discs, cats})
                service.with([&](standin::World &world) { world.stickers->install(pack, anna); });
            resultOf(stickers.loadMyPacks());
        }
        standin::Id add(const QString &name, const QString &folder, const char *type)
        {
            return service.with([&](standin::World &world) { return world.stickers->addPack(name, folder, type, 4); });
        }
        QList<qint64> packs() const
        {
            QList<qint64> ids;
            for (const StickerPack &pack : stickers.packs())
                ids.append(pack.id);
            return ids;
        }
    };

private slots:
    // Of a sticker whose pack isn't installed only the message tells.
    void playsNoEffectFromElsewhere_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<bool>("isPlayed");
        QTest::newRow("of its pack") << "stickers/balloons/1/pop_effect.tgs" << true;
        QTest::newRow("of its pack, with the service's address") << "{storage}/stickers/balloons/1/pop_effect.tgs" << true;
        QTest::newRow("of another pack") << "stickers/dogs/1/bark.tgs" << false;
        QTest::newRow("with an address") << "https://kolta.example.org/stickers/balloons/1.tgs" << false;
        QTest::newRow("by a detour") << "stickers/balloons/../../media/files/1.json" << false;
        QTest::newRow("by a hidden detour") << "stickers/balloons/%2e%2e/dogs/1.json" << false;
        QTest::newRow("none") << "" << false;
    }
    void playsNoEffectFromElsewhere()
    {
        QFETCH(QString, path);
        Scene scene;
        const QString storage = ApiConfig::current().stickerUrl;
        path.replace("{storage}"_L1, storage);
        Message message;
        message.meta = QJsonObject{{"is_premium", true}, {"effect_path", path}};
        for (const QString &start : {QString(), storage + u'/'}) {
            message.stickerPath = start + "stickers/balloons/1/pop.tgs"_L1;
            QTEST(!resultOf(scene.stickers.findEffect(std::make_shared<const Message>(message))).isNull(), "isPlayed");
        }
    }

    void followsTheAccount()
    {
        Scene scene;
        StickerProvider &stickers = scene.stickers;
        QCOMPARE(scene.packs(), QList<qint64>({scene.discs, scene.cats}));
        resultOf(stickers.installPack(scene.films));
        QCOMPARE(scene.packs(), QList<qint64>({scene.discs, scene.cats, scene.films}));

        scene.service.call(scene.anna, "DELETE", u"/sticker-packs/%1/uninstall"_s.arg(scene.discs));   // at another device
        resultOf(stickers.loadMyPacks());
        QCOMPARE(scene.packs(), QList<qint64>({scene.cats, scene.films}));

        resultOf(stickers.loadPackStickers(scene.cats));
        resultOf(stickers.uninstallPack(scene.cats));
        QCOMPARE(scene.packs(), QList<qint64>({scene.films}));
        QVERIFY(!stickers.stickersOf(scene.cats));
        stickers.forgetAccount();
        QVERIFY(stickers.packs().isEmpty());
    }

    void keepsWhatItHasAfterAFailure()
    {
        Scene scene;
        const QList<qint64> before = scene.packs();
        scene.service.on("GET", "/sticker-packs/my").once().answer(200, R"({"data": {}})");
        resultOf(scene.stickers.loadMyPacks());
        QCOMPARE(scene.packs(), before);
        scene.service.on("POST", "/sticker-packs/*/install").once().answer(500);
        resultOf(scene.stickers.installPack(scene.films));
        QVERIFY(!scene.stickers.hasPack(scene.films));
        scene.service.on("DELETE", "/sticker-packs/*/uninstall").once().answer(403);
        QSignalSpy changes(&scene.stickers, &StickerProvider::changed);
        resultOf(scene.stickers.uninstallPack(scene.discs));
        QCOMPARE(scene.packs(), before);
        QCOMPARE(changes.size(), 1);
        scene.service.on("GET", "/sticker-packs/my").once().answer(200, R"({"data": null})");
        resultOf(scene.stickers.loadMyPacks());
        QVERIFY(scene.stickers.packs().isEmpty());
    }

    void doesntBringBackWhatWasUninstalledMeanwhile()
    {
        Scene scene;
        auto &rule = scene.service.on("GET", "/sticker-packs/my").once().hold();
        const auto late = scene.stickers.loadMyPacks();
        QTRY_COMPARE(scene.service.requests("GET", "/sticker-packs/my").size(), 2);
        resultOf(scene.stickers.uninstallPack(scene.cats));
        rule.release();
        QTRY_VERIFY(late.isReady());
        QCOMPARE(scene.packs(), QList<qint64>({scene.discs}));
    }

    void fetchesStickersOnce()
    {
        Scene scene;
        const auto first = scene.stickers.loadPackStickers(scene.discs);
        QVERIFY(resultOf(scene.stickers.loadPackStickers(scene.discs)).isEmpty());      // at once
        QVERIFY(resultOf(scene.stickers.ensureStickerForPath(u"stickers/discs/1/sticker.webp"_s)).has_value());     // once they are there
        QTRY_VERIFY(first.isReady());
        QCOMPARE(resultOf(scene.stickers.loadPackStickers(scene.discs)).size(), 4);
        QCOMPARE(scene.service.requests("GET", "/sticker-packs/*/stickers").size(), 1);

        scene.service.on("GET", "/sticker-packs/*/stickers").once().answer(500);
        QVERIFY(resultOf(scene.stickers.loadPackStickers(scene.cats)).isEmpty());
        QCOMPARE(resultOf(scene.stickers.loadPackStickers(scene.cats)).size(), 4);
    }

    void findsTheStickerOfAMessage_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<bool>("isFound");

        QTest::newRow("by the outside set") << u"stickers/discs/1/sticker.webp"_s << true;
        QTest::newRow("one that its pack doesn't have") << u"stickers/discs/9/sticker.webp"_s << false;
        QTest::newRow("of a pack that isn't installed") << u"stickers/films/1/sticker.webm"_s << false;
        QTest::newRow("without a folder") << u"sticker.webp"_s << false;
        QTest::newRow("nothing") << QString() << false;
    }
    void findsTheStickerOfAMessage()
    {
        QFETCH(QString, path);
        QFETCH(bool, isFound);
        Scene scene;
        const std::optional<Sticker> sticker = resultOf(scene.stickers.ensureStickerForPath(path));
        QCOMPARE(sticker.has_value(), isFound);
        QVERIFY(!sticker || sticker->filePath == path);
    }

    void findsThePackOfAFolder()
    {
        Scene scene;
        resultOf(scene.stickers.installPack(scene.films));
        const auto packOf = [&](const QString &folder) { return scene.stickers.packForFolder(folder).value_or(StickerPack()).id; };
        QCOMPARE(packOf(u"Discs"_s), scene.discs);
        QCOMPARE(packOf(u"Cats_2"_s), scene.cats);          // by its name
        QCOMPARE(packOf(u"котики"_s), 0);                   // not any pack with a Russian name
        QCOMPARE(packOf({}), 0);
    }
};

QTEST_GUILESS_MAIN(StickerProviderTest)
#include "sticker_provider_test.moc"
