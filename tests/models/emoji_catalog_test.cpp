#include "models/emoji/emoji_catalog.h"

#include <QTest>

using namespace Qt::StringLiterals;

class EmojiCatalogTest : public QObject
{
    Q_OBJECT

private slots:
    void finds_data()
    {
        QTest::addColumn<QString>("query");
        QTest::addColumn<QString>("first");
        QTest::newRow("a name") << "thumbs up" << u"👍"_s;
        QTest::newRow("the beginnings of words") << "THU u" << u"👍"_s;
        QTest::newRow("another word for it") << "happy bday" << QString();
        QTest::newRow("a name before other words") << "laugh" << u"🤣"_s;
        QTest::newRow("a country") << "germany" << u"🇩🇪"_s;
        QTest::newRow("a word's middle") << "umbs" << QString();
        QTest::newRow("nothing but marks") << " : " << QString();
        QTest::newRow("no English") << u"сердце"_s << QString();
    }

    void finds()
    {
        QFETCH(QString, query);
        QTEST(EmojiCatalog::instance().search(query).value(0), "first");
    }

    void changesTheSkin_data()
    {
        QTest::addColumn<QString>("emoji");
        QTest::addColumn<QString>("dark");
        QTest::newRow("hand") << u"👍"_s << u"👍🏿"_s;
        QTest::newRow("with a variation selector") << u"✌️"_s << u"✌🏿"_s;
        QTest::newRow("joined") << u"🕵️‍♀️"_s << u"🕵🏿‍♀️"_s;
        QTest::newRow("two people") << u"👩‍❤️‍👨"_s << u"👩🏿‍❤️‍👨🏿"_s;
    }

    void changesTheSkin()
    {
        QFETCH(QString, emoji);
        const EmojiEntry *entry = EmojiCatalog::instance().find(emoji);
        QVERIFY(entry && entry->hasTones);
        QTEST(entry->withTone(5), "dark");
    }

    void skinIsForPeople()
    {
        for (const QString &emoji : {u"😀"_s, u"👨‍👩‍👧"_s, u"🐶"_s})
            QVERIFY(!EmojiCatalog::instance().find(emoji)->hasTones);
    }
};

QTEST_MAIN(EmojiCatalogTest)
#include "emoji_catalog_test.moc"
