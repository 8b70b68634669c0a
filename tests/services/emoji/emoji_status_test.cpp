/*
 * Checks emoji statuses from end to end: browsing and installing packs, setting one's own status,
 * the list of recent choices, and the registry of who wears what. The service tests talk to a
 * local service that holds one pack of two emojis, and some replace its answer to try other
 * shapes. The registry tests need no service: they feed lists and single news into a registry by
 * hand and move a manual clock to let a status expire or a list grow old.
 */
#include "kit/manual_clock.h"
#include "kit/test_client.h"
#include "service/domains/emoji.h"
#include "service/service.h"
#include "services/emoji/emoji_status_registry.h"
#include "services/emoji/emoji_status_service.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// A status without expiresAt has no end set.
EmojiStatus emoji(qint64 id, std::optional<QDateTime> expiresAt = {})
{
    EmojiStatus status;
    status.id = id;
    status.thumbUrl = status.url = u"https://example.org/e.png"_s;
    status.expiresAt = expiresAt;
    return status;
}

User person(qint64 id, const std::optional<EmojiStatus> &status)
{
    User user;
    user.id = id;
    user.emojiStatus = status;
    return user;
}

// Takes lists of different records, packs as well as statuses, as long as they have an id.
QList<qint64> ids(const auto &records)
{
    QList<qint64> list;
    for (const auto &record : records)
        list.append(record.id);
    return list;
}

} // namespace

class EmojiStatusTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        const QString origin = m_service->start();
        m_me = m_service->addUser(u"Анна"_s);
        m_client = std::make_unique<TestClient>(origin, m_service->issueToken(m_me));
        m_emojis = std::make_unique<EmojiStatusService>(m_client->api, m_client->preferences);
        // The pack is put straight into the service's own data, as a client has no call here that
        // makes one. Its kind, Moving, is what isLottie() below relies on.
        m_pack = m_service->with([](standin::World &world) {
            return world.emoji->addPack("Moods", {"😀", "😎"}, standin::Emoji::Moving);
        });
    }

    void cleanup()
    {
        // Taken down in reverse order, as the emoji service uses the client's api and preferences.
        m_emojis.reset();
        m_client.reset();
        m_service.reset();
    }

    void addsAndRemovesPacks()
    {
        QCOMPARE(resultOf(m_emojis->catalog()).first().name, "Moods");
        QVERIFY(!resultOf(m_emojis->pack(m_pack))->isInstalled);
        resultOf(m_emojis->install(m_pack));
        const auto pack = resultOf(m_emojis->pack(m_pack));
        QVERIFY(pack->isInstalled);
        QCOMPARE(pack->emojis.size(), 2);
        QVERIFY(pack->emojis.first().isLottie());
        resultOf(m_emojis->uninstall(m_pack));
        // The pack itself stays in the catalogue after it is uninstalled, just no longer marked.
        QVERIFY(!resultOf(m_emojis->catalog()).first().isInstalled);
    }

    void readsEveryFormOfTheCatalog_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<QList<qint64>>("packs");
        // An id written as text and an entry that is no object are skipped, and the rest of the
        // list is kept.
        QTest::newRow("list") << QByteArray(R"([{"id": 5}, {"id": "6"}, 7, {"id": 8}])") << QList<qint64>{5, 8};
        // A null counts as missing, so the packs are looked for under the other key.
        QTest::newRow("packs behind null") << QByteArray(R"({"data": null, "packs": [{"id": 5}]})") << QList<qint64>{5};
        // An object isn't missing: it is taken as the answer, and the list next to it is not
        // tried.
        QTest::newRow("data that is no list") << QByteArray(R"({"data": {}, "packs": [{"id": 5}]})") << QList<qint64>();
        QTest::newRow("text") << QByteArray(R"("packs")") << QList<qint64>();
    }

    void readsEveryFormOfTheCatalog()
    {
        QFETCH(QByteArray, answer);
        m_service->on("GET", "/emoji-packs").answer(200, answer);
        QTEST(ids(resultOf(m_emojis->catalog())), "packs");
    }

    void searches_data()
    {
        QTest::addColumn<QString>("category");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("query");
        // Blanks at the ends are cut and the two inside stay. The plus sign of the text has to be
        // escaped, or it could be read as a blank.
        QTest::newRow("text") << QString() << " party  hat+ " << "limit=120&q=party++hat%2B";
        QTest::newRow("category") << "sleep" << QString() << "limit=120&category=sleep";
        // Nothing is left after trimming, so q is left out instead of being sent empty.
        QTest::newRow("blanks") << QString() << "  " << "limit=120";
    }

    void searches()
    {
        QFETCH(QString, category);
        QFETCH(QString, text);
        QFETCH(QString, query);
        resultOf(m_emojis->search(category, text));
        // QUrlQuery doesn't read a plus as a blank, so the table's short form is rewritten:
        // "party++hat%2B" becomes "party%20%20hat%2B".
        QUrlQuery wanted(query.replace('+', "%20"));
        QCOMPARE(m_service->requests("GET", "/emojis/search").first().query, wanted);
    }

    void setsTheOwnStatus()
    {
        const qint64 chosen = resultOf(m_emojis->pack(m_pack))->emojis.last().id;
        QCOMPARE(resultOf(m_emojis->setMine(chosen))->id, chosen);
        // The 200 seconds between 7200 and 7000 leave room for the time the request takes.
        QVERIFY(resultOf(m_emojis->setMine(chosen, 7200))->expiresAt > QDateTime::currentDateTime().addSecs(7000));
        QVERIFY(!resultOf(m_emojis->setMine({})));
        QList<QJsonObject> bodies;
        for (const standin::Request &request : m_service->requests("PUT", "/profile/emoji-status"))
            bodies.append(request.json());
        // A status without an end sends expires_in as null. Taking the status off sends a null
        // emoji_id and no expires_in at all.
        QCOMPARE(bodies, (QList<QJsonObject>{{{"emoji_id", chosen}, {"expires_in", QJsonValue()}},
                                             {{"emoji_id", chosen}, {"expires_in", 7200}},
                                             {{"emoji_id", QJsonValue()}}}));
    }

    void remembersWhatWasChosen()
    {
        // One more than the 32 that are kept, so the oldest, 1, falls out and 2 becomes the last.
        for (int id = 1; id <= 33; ++id)
            m_emojis->noteRecent(7, emoji(id));
        // Choosing 31 again moves it to the front and doesn't add a second one: 31, 33, 32, 30.
        m_emojis->noteRecent(7, emoji(31));
        const QList<qint64> recent = ids(m_emojis->recent(7));
        QCOMPARE(recent.size(), 32);
        QCOMPARE(recent.mid(0, 4), (QList<qint64>{31, 33, 32, 30}));
        QCOMPARE(recent.last(), 2);

        // Status and text choices are kept in separate lists, and both carry the user's id in
        // their key, so user 8 has none.
        m_emojis->noteRecent(7, emoji(50), EmojiStatusService::Use::Text);
        QVERIFY(m_client->preferences.contains(u"emoji_status_recent_7"_s));
        QVERIFY(m_client->preferences.contains(u"emoji_text_recent_7"_s));
        QVERIFY(m_emojis->recent(8).isEmpty());
        // The text breaks off after a well-formed entry. Nothing of it is used, and reading it
        // doesn't fail.
        m_client->preferences.setString(u"emoji_status_recent_8"_s, u"[{\"id\": 1}, nonsense"_s);
        QVERIFY(m_emojis->recent(8).isEmpty());
    }

    void knowsWhoWearsWhat()
    {
        ManualClock clock;
        EmojiStatusRegistry registry;
        QSignalSpy changed(&registry, &EmojiStatusRegistry::changed);
        const QDateTime soon = clock.now().addSecs(60);
        // Tells three cases apart: the status's own id, 0 for somebody known to wear none, and 99,
        // the fallback, for somebody the registry has not heard of.
        const auto shown = [&](qint64 id) { return registry.resolve(id, emoji(99)).value_or(EmojiStatus()).id; };

        registry.absorb({person(1, emoji(10)), person(2, {})}, clock.elapsed());
        QCOMPARE(changed.size(), 1);
        QCOMPARE((QList<qint64>{shown(1), shown(2), shown(3)}), (QList<qint64>{10, 0, 99}));
        // The same list once more brings nothing new, so no signal follows.
        registry.absorb({person(1, emoji(10)), person(2, {})}, clock.elapsed());
        QCOMPARE(changed.size(), 1);
        registry.note(3, {});
        QCOMPARE(changed.size(), 2);                        // news, even that there is none
        // The emoji is the same, but its end is new, and that counts as a change.
        registry.note(1, emoji(10, soon));
        QCOMPARE(changed.size(), 3);
        clock.advance(61s);
        // The status ended after 60 seconds. The registry still knows the person, so the result is
        // none and not the fallback 99.
        QCOMPARE(shown(1), 0);
        // A fallback that has expired isn't shown either.
        QVERIFY(!registry.resolve(5, emoji(99, soon)));
    }

    void keepsNewsOverOlderLists()
    {
        ManualClock clock;
        EmojiStatusRegistry registry;
        // The time at which the list was asked for, not the time it arrived. The news comes 100 ms
        // later and is therefore younger than the list, which must not put 10 back.
        const milliseconds askedAt = clock.elapsed();
        clock.advance(100ms);
        registry.note(1, emoji(11));
        registry.absorb({person(1, emoji(10))}, askedAt);
        QCOMPARE(registry.resolve(1, {})->id, 11);
    }

private:
    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<TestClient> m_client;
    std::unique_ptr<EmojiStatusService> m_emojis;
    standin::Id m_me = 0;
    standin::Id m_pack = 0;
};

QTEST_GUILESS_MAIN(EmojiStatusTest)
#include "emoji_status_test.moc"
