/*
 * Checks the plain data behind sticker tabs and the store without opening a window: the order that
 * a usage text gives the packs, the picture or letter that stands for a pack, and how a store
 * entry is read from JSON and matched with installed packs. The tests share nothing but static
 * helpers, so their order doesn't matter.
 */
#include "config/api_config.h"
#include "screens/emoji/pack_tab.h"
#include "screens/emoji/pack_usage.h"
#include "screens/emoji/store_entry.h"

#include <QTest>

class StickerPacksTest : public QObject
{
    Q_OBJECT

    static QList<StickerPack> packs()
    {
        StickerPack three, seven, nine;
        three.id = 3;
        seven.id = 7;
        nine.id = 9;
        return {three, seven, nine};
    }
    // Joins the sorted ids into one text; that stays readable because they have one digit each.
    static QString order(const QString &usage)
    {
        QString ids;
        for (const StickerPack &pack : PackUsage(usage).sorted(packs()))
            ids += QString::number(pack.id);
        return ids;
    }

private slots:
    void usedPacksComeFirst()
    {
        QCOMPARE(order("7=2&9=5"), "973");
        QCOMPARE(order(""), "379");
        // Not one of these parts is a whole id with a whole count, so the packs keep the order
        // they came in.
        QCOMPARE(order("7=&%zz&9&=4&7=2=3&x=8"), "379");
        PackUsage usage("7=2&9=5&9&7=x=1");
        usage.add(3);
        usage.add(9);
        // The broken parts "9" and "7=x=1" are dropped, 9 goes from 5 to 6, and the new 3 is
        // appended with 1. The text keeps its order and isn't sorted by use.
        QCOMPARE(usage.text(), "7=2&9=6&3=1");
    }

    void aPackLooksLikeItsFirstSticker()
    {
        StickerPack pack;
        pack.name = "собаки";
        pack.previewImage = "stickers/dogs/preview.webp";
        const auto picture = [&](const QString &type, const QString &gif, const QString &still) {
            Sticker sticker;
            sticker.filePath = "stickers/dogs/1/a." + type;
            sticker.fileType = type;
            sticker.gifPath = gif;
            sticker.thumbnailPath = still;
            return PackTab::of(pack, {sticker}).pictureUrl.section('/', -1);
        };
        QCOMPARE(picture("webm", "a.gif", "a.webp"), "a.gif");
        QCOMPARE(picture("tgs", {}, "b.webp"), "b.webp");
        QCOMPARE(picture("webp", {}, {}), "a.webp");
        QCOMPARE(picture("tgs", {}, {}), "preview.webp");
        // A thumbnail that is itself a .tgs gives no picture, and the pack's preview doesn't step
        // in for it.
        QCOMPARE(picture("tgs", {}, "b.tgs"), "");
        pack.previewImage = "stickers/dogs/preview.tgs";
        QCOMPARE(picture("tgs", {}, {}), "");
        QCOMPARE(PackTab::of(pack, {}).letter, "С");
        pack.previewImage = "https://example.org/dogs.png";
        QCOMPARE(PackTab::of(pack, {}).pictureUrl, "https://example.org/dogs.png");
    }

    void theStoreReadsWhatIsThere()
    {
        const StoreEntry outside = StoreEntry::fromJson({{"name", "Funny CATS"}, {"tg_name", "catpack"}, {"type", "video"},
            {"preview_image", "a.tgs"}, {"pack", QJsonObject{{"preview_image", "b.webp"}}}, {"adult_only", true}, {"sticker_count", "5"}});
        QVERIFY(!outside.packId && outside.isForAdults);
        QCOMPARE(outside.title, "Funny CATS");
        QCOMPARE(outside.icon(), "movie");
        QCOMPARE(outside.count, 5);
        QVERIFY(outside.pictureUrl.endsWith("/b.webp"));
        QVERIFY(outside.isFoundBy("cats") && outside.isFoundBy("PACK") && outside.isFoundBy("") && !outside.isFoundBy("dogs"));

        QList<StickerPack> installed = packs();
        QVERIFY(!outside.installedIn(installed));
        installed[1].tgName = "catpack";
        QCOMPARE(outside.installedIn(installed)->id, 7);
        QCOMPARE(StoreEntry::fromJson({{"id", 9}}).installedIn(installed)->id, 9);
        // Without an id or a tg_name nothing may match, although these packs have an empty tgName
        // too.
        QVERIFY(!StoreEntry::fromJson({{"title", 7}, {"tg_name", QJsonValue()}}).installedIn(packs()));
    }
};

QTEST_GUILESS_MAIN(StickerPacksTest)
#include "sticker_packs_test.moc"
