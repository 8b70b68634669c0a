#include "models/user.h"
#include "models/user_status.h"

#include "kit/manual_clock.h"
#include "record_cases.h"

class UserTest : public QObject
{
Q_OBJECT

private slots:
    void json_data()
    {
        addRecordCases({
            {"only an id", R"({"id": 5})",
             R"({"id": 5, "name": "", "avatar": null, "phone_hidden": true, "is_searchable": true,
                 "video_allowed": true, "is_adult": false, "is_official": false, "is_deleted": false, "pivot": null})"},
            {"id as text", R"({"id": "17", "name": "Anna"})", R"({"id": 17, "name": "Anna"})"},
            {"id with a fraction", R"({"id": 17.9})", R"({"id": 17})"},
            {"large id", R"({"id": 9007199254740993})", R"({"id": 9007199254740993})"},
            {"no id", R"({"name": "Anna"})", ""},
            {"id that is no number", R"({"id": "anna"})", ""},
            {"name of several lines", R"({"id": 1, "name": "Anna\n\nBoris "})", R"({"name": "Anna Boris"})"},
            {"empty avatar", R"({"id": 1, "avatar": ""})", R"({"avatar": null})"},
            {"avatar of the hidden list", R"({"id": 1, "avatar_url": "a/1.jpg"})", R"({"avatar": "a/1.jpg"})"},
            {"numbers as flags", R"({"id": 1, "is_official": 1, "is_deleted": 1})",
             R"({"is_official": true, "is_deleted": true})"},
            {"time of deletion", R"({"id": 1, "deleted_at": "2026-01-01T00:00:00Z"})", R"({"is_deleted": true})"},
            {"not deleted", R"({"id": 1, "deleted_at": null})", R"({"is_deleted": false})"},
            {"birth date with a time", R"({"id": 1, "birth_date": "1990-02-28T00:00:00.000000Z"})",
             R"({"birth_date": "1990-02-28"})"},
            {"wrong types", R"({"id": 1, "name": 7, "phone": false, "birth_date": "soon", "emoji_status": 3})",
             R"({"name": "", "phone": null, "birth_date": null, "emoji_status": null})"},
            {"status without a picture", R"({"id": 1, "emoji_status": {"id": 4, "url": ""}})", R"({"emoji_status": null})"},
            {"membership", R"({"id": 1, "pivot": {"role": "admin", "muted_until": "2026-01-31T15:00:00+03:00",
                                                  "is_blocked": 1, "can_see_full_history": true}})",
             R"({"pivot": {"role": "admin", "muted_until": "2026-01-31T12:00:00.000Z", "is_blocked": true,
                           "can_see_full_history": true}})"},
        });
    }
    void json() { checkRecordCase<User>(); }

    void customEmoji()
    {
        const auto read = [](const char *text) { return EmojiStatus::fromJson(json::parseObject(text)); };
        const auto status = read(R"({"id": "8", "pack_id": 2.0, "webp_url": "s/8.webp", "needs_repainting": 1,
                                     "expires_at": "never", "keywords": ["cat", 7]})");
        QVERIFY(status);
        QCOMPARE(status->thumbUrl, "s/8.webp");
        QCOMPARE(status->url, "s/8.webp");
        QCOMPARE(status->fileType, "webp");
        QCOMPARE(status->keywords, QStringList({"cat", "7"}));
        QVERIFY(status->needsRepainting && !status->expiresAt);
        QCOMPARE(EmojiStatus::fromJson(status->toJson()), status);
        const auto withoutId = read(R"({"url": "s/8.webp"})");
        QVERIFY(!withoutId);
        QVERIFY(!EmojiStatus::fromJson(QJsonValue::Null));
    }

    void whatTimeChanges()
    {
        ManualClock clock(QDateTime(QDate(2026, 2, 28), QTime(23, 59)));
        User user;
        user.birthDate = QDate(2000, 2, 29);
        user.emojiStatus = EmojiStatus{.id = 1, .expiresAt = clock.now().addSecs(60)};
        user.mutedUntil = clock.now().addSecs(60);
        QVERIFY(user.hasBirthdayToday() && user.activeEmojiStatus() && user.isMutedInGroup());
        clock.advance(std::chrono::minutes(1));
        QVERIFY(!user.hasBirthdayToday() && !user.activeEmojiStatus() && !user.isMutedInGroup());
    }

    void avatarCacheKey()
    {
        User user;
        QVERIFY(user.avatarCacheKey().isNull());
        user.avatar = "avatars/5.jpg";
        QCOMPARE(user.avatarCacheKey(), "avatars/5.jpg");
        user.avatar = "https://kolta.example/media/5.jpg?v=3";
        QCOMPARE(user.avatarCacheKey(), "/media/5.jpg");
    }

    void lastSeen_data()
    {
        QTest::addColumn<QDateTime>("seen");
        QTest::addColumn<QString>("text");
        const QDate today(2026, 1, 15);
        QTest::newRow("never") << QDateTime() << "offline";
        QTest::newRow("59 s ago") << QDateTime(today, QTime(11, 59, 1)) << "now";
        QTest::newRow("ahead of our clock") << QDateTime(today, QTime(12, 5)) << "now";
        QTest::newRow("1 min ago") << QDateTime(today, QTime(11, 59)) << "1 min";
        QTest::newRow("59 min ago") << QDateTime(today, QTime(11, 0, 1)) << "59 min";
        QTest::newRow("an hour ago") << QDateTime(today, QTime(11, 0)) << "today 11:00";
        QTest::newRow("yesterday") << QDateTime(today.addDays(-1), QTime(0, 5)) << "yesterday 00:05";
        QTest::newRow("before") << QDateTime(today.addDays(-2), QTime(23, 59)) << "13.01.26";
    }
    void lastSeen()
    {
        QFETCH(QDateTime, seen);
        QFETCH(QString, text);
        ManualClock clock(QDateTime(QDate(2026, 1, 15), QTime(12, 0)));
        const LastSeenTexts texts{"online", "offline", "now",
                                  [](int minutes) { return QString("%1 min").arg(minutes); },
                                  [](QString time) { return "today " + time; },
                                  [](QString time) { return "yesterday " + time; }, [](QString date) { return date; }};
        UserStatus status;
        if (seen.isValid())
            status.lastSeenAt = seen;
        QCOMPARE(status.formatLastSeen(texts), text);
        status.online = true;
        QCOMPARE(status.formatLastSeen(texts), "online");
    }

    void presence()
    {
        const auto read = [](const char *text) { return UserStatus::fromJson(json::parseObject(text)); };
        const auto status = read(R"({"user_id": 5, "online": true, "device": "desktop",
                                     "active_game": {"id": 3.5, "type": "erudit", "chat_id": "9"}})");
        QCOMPARE(status.device, "desktop");
        QCOMPARE(status.activeGame, (ActiveGame{3, "erudit", {}, {}}));
        const char *textId = R"({"user_id": "5"})";
        QVERIFY_EXCEPTION_THROWN(read(textId), JsonError);
    }
};

QTEST_GUILESS_MAIN(UserTest)
#include "user_test.moc"
