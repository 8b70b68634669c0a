#include "services/emoji/reaction_animations_service.h"

#include "kit/test_client.h"
#include "platform/folders.h"
#include "service/service.h"

using namespace Qt::StringLiterals;

namespace {

// An installation whose animations are compared with the service's.
class Installation
{
public:
    Installation() : m_client(service.start())
    {
        m_folders.prepare();
        restart();
    }

    void restart()
    {
        animations.reset();
        animations = std::make_unique<ReactionAnimationsService>(m_client.api, m_folders);
    }
    // How many files that took.
    int sync()
    {
        service.forgetRequests();
        resultOf(animations->sync());
        return int(service.requests(u"GET"_s, u"/storage/reactions/*"_s).size());
    }
    QString fileOf(const QString &emoji) const { return QFileInfo(animations->localFileFor(emoji)).fileName(); }
    QString effectOf(const QString &emoji) const { return QFileInfo(animations->effectFileFor(emoji)).fileName(); }

    standin::Service service;

private:
    TestClient m_client;
    const Folders m_folders = Folders::below(m_client.home.path(), m_client.home.filePath(u"cache"_s));

public:
    std::unique_ptr<ReactionAnimationsService> animations;
};

} // namespace

class ReactionAnimationsTest : public QObject
{
    Q_OBJECT

private slots:
    void keepsFiles()
    {
        Installation kolta;
        QSignalSpy changed(kolta.animations.get(), &ReactionAnimationsService::changed);
        QCOMPARE(kolta.sync(), 12);                         // six emoji, each with an effect
        QCOMPARE(changed.size(), 1);
        QCOMPARE(kolta.fileOf(u"❤️"_s), "2764_fe0f.json");
        QCOMPARE(kolta.fileOf(u"❤"_s), "2764_fe0f.json");
        QCOMPARE(kolta.effectOf(u"🔥"_s), "1f525_effect.json");
        QVERIFY(!kolta.animations->hasAnimationFor(u"🦉"_s));
        QCOMPARE(kolta.sync(), 0);

        kolta.restart();
        resultOf(kolta.animations->loadFromDisk());
        QCOMPARE(kolta.fileOf(u"❤"_s), "2764_fe0f.json");
        QFile::remove(kolta.animations->localFileFor(u"👍"_s));
        QCOMPARE(kolta.sync(), 1);
    }

    void followsTheList()
    {
        Installation kolta;
        kolta.sync();
        standin::Rule &list = kolta.service.on(u"GET"_s, u"/reaction-animations"_s).changeList([](QJsonArray &items) {
            const auto change = [&](int i, const QJsonObject &values) {
                QJsonObject item = items[i].toObject();
                for (auto value = values.begin(); value != values.end(); ++value)
                    item[value.key()] = *value;
                items[i] = item;
            };
            change(0, {{"hash", "new"}});                   // 👍
            change(1, {{"effect_url", ""}});                // ❤️
            change(2, {{"emoji", 5}});                      // 😂: damaged
            items.removeAt(3);                              // 😮
        });
        QCOMPARE(kolta.sync(), 1);
        QCOMPARE(kolta.fileOf(u"👍"_s), "1f44d.json");
        QCOMPARE(kolta.fileOf(u"❤️"_s), "2764_fe0f.json");
        QCOMPARE(kolta.effectOf(u"❤️"_s), "");
        QCOMPARE(kolta.fileOf(u"😮"_s) + kolta.fileOf(u"😂"_s), "");
        list.remove();
        QCOMPARE(kolta.sync(), 4);                          // all four as they were
        QCOMPARE(kolta.fileOf(u"😮"_s), "1f62e.json");
    }

    // Whatever goes wrong, what was there stays.
    void survivesFailures_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<int>("status");
        QTest::addColumn<QByteArray>("body");
        QTest::newRow("refused") << "/reaction-animations" << 500 << QByteArray("{}");
        QTest::newRow("no list") << "/reaction-animations" << 200 << QByteArray("{\"things\": []}");
        QTest::newRow("no JSON") << "/reaction-animations" << 200 << QByteArray("<html>");
        QTest::newRow("no file") << "/storage/reactions/*" << 404 << QByteArray("{}");
        QTest::newRow("a page in place of a file") << "/storage/reactions/*" << 200 << QByteArray("\n <html>");
    }

    void survivesFailures()
    {
        QFETCH(QString, path);
        QFETCH(int, status);
        QFETCH(QByteArray, body);
        Installation kolta;
        kolta.sync();
        const QString file = kolta.animations->localFileFor(u"👍"_s);
        const qint64 size = QFileInfo(file).size();
        kolta.service.on(u"GET"_s, u"/reaction-animations"_s).changeList([](QJsonArray &items) {
            QJsonObject item = items[0].toObject();
            item["hash"] = "new";
            items[0] = item;
        });
        kolta.service.on(u"GET"_s, path).answer(status, body);
        kolta.sync();
        QCOMPARE(kolta.animations->localFileFor(u"👍"_s), file);
        QCOMPARE(QFileInfo(file).size(), size);
    }
};

QTEST_GUILESS_MAIN(ReactionAnimationsTest)
#include "reaction_animations_test.moc"
