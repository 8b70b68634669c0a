#include "config/api_config.h"
#include "models/account_scope.h"
#include "models/call.h"
#include "models/call_settings.h"
#include "models/chat.h"
#include "models/live_location.h"
#include "models/news_channel.h"
#include "models/read_receipt.h"
#include "models/sticker.h"
#include "models/sticker_pack.h"
#include "models/storage_quota.h"
#include "models/story.h"
#include "models/upload_task.h"

#include "record_cases.h"

#include <QSignalSpy>

class OtherRecordsTest : public QObject
{
Q_OBJECT

private slots:
    void story_data()
    {
        addRecordCases({
            {"least", R"({"media_url": "a", "media_type": "image", "created_at": "2026-01-31T12:00:00Z",
                          "expires_at": "2026-02-01T12:00:00Z", "view_count": "x", "viewed_by_me": null})",
             R"({"id": 0, "user_id": 0, "view_count": 0, "viewed_by_me": false, "thumbnail_url": null, "caption": null,
                 "expires_at": "2026-02-01T12:00:00.000Z"})"},
            {"without a type", R"({"media_url": "a", "created_at": "2026-01-31T12:00:00Z",
                                   "expires_at": "2026-02-01T12:00:00Z"})", ""},
            {"unreadable time", R"({"media_url": "a", "media_type": "image", "created_at": "now",
                                    "expires_at": "2026-02-01T12:00:00Z"})", ""},
            {"numbers as text", R"({"id": "5", "user_id": 6.7, "media_url": "a", "media_type": "video", "like_count": "8",
                                    "created_at": "2026-01-31T12:00:00Z", "expires_at": "2026-02-01T12:00:00Z"})",
             R"({"id": 5, "user_id": 6, "like_count": 8})"},
        });
    }
    void story() { checkRecordCase<Story>(); }

    void sticker_data()
    {
        addRecordCases({
            {"least", R"({"id": 5})", R"({"file_path": "", "file_type": "webp", "is_premium": false, "effect_path": null})"},
            {"id as text", R"({"id": "5"})", ""},
            {"only true is premium", R"({"id": 5, "is_premium": 1})", R"({"is_premium": false})"},
        });
    }
    void sticker() { checkRecordCase<Sticker>(); }

    void stickerPack_data()
    {
        addRecordCases({
            {"least", R"({"id": 5})",
             R"({"name": "", "sticker_type": "static", "premium_count": 0, "is_public": true, "age_restricted": false})"},
            {"for adults", R"({"id": 5, "age_restricted": false, "adult_only": true})", R"({"age_restricted": true})"},
            {"no id", R"({"name": "Cats"})", ""},
        });
    }
    void stickerPack() { checkRecordCase<StickerPack>(); }

    void call_data()
    {
        addRecordCases({
            {"least", R"({"id": "5", "caller": {"id": 1}, "callee": {"id": 2}})",
             R"({"id": 5, "room_id": "", "type": "video", "status": "ringing"})"},
            {"nobody called", R"({"id": 5, "caller": {"id": 1}})", ""},
            {"id that is no number", R"({"id": "x", "caller": {"id": 1}, "callee": {"id": 2}})", ""},
        });
    }
    void call() { checkRecordCase<Call>(); }

    void callSettings_data()
    {
        addRecordCases({
            {"empty", "{}", R"({"video_enabled": true, "audio_enabled": true, "incoming_calls_disabled": false})"},
            {"set", R"({"video_enabled": false, "audio_enabled": null, "incoming_calls_disabled": 1})",
             R"({"video_enabled": false, "audio_enabled": true, "incoming_calls_disabled": true})"},
            {"not a truth value", R"({"video_enabled": 1})", ""},
        });
    }
    void callSettings() { checkRecordCase<CallSettings>(); }

    void readReceipts_data()
    {
        addRecordCases({
            {"empty", "{}", R"({"reads": [], "total_members": 0, "read_count": 0})"},
            {"readers", R"({"reads": [{"user_id": "5", "read_at": "2026-01-31T12:00:00Z"}], "total_members": 3})",
             R"({"reads": [{"user_id": 5, "user_name": "", "read_at": "2026-01-31T12:00:00.000Z"}], "total_members": 3})"},
        });
    }
    void readReceipts() { checkRecordCase<ReadReceiptInfo>(); }

    // Else whoever has such a name would write the program's own questions and lines.
    void namesLeaveTheWordsAroundThemAlone_data()
    {
        QTest::addColumn<QString>("given");
        QTest::addColumn<QString>("shown");
        QTest::newRow("usual") << "Анна-Мария  О’Нил 👩‍👧" << "Анна-Мария О’Нил 👩‍👧";
        QTest::newRow("of several lines") << "Анна\n\u2028Борис: да" << "Анна Борис: да";
        QTest::newRow("turns what follows") << "\u2067Анна\u202E" << "Анна";
        QTest::newRow("can't be seen") << " \u200B\u3164\u2800\u00AD" << "";
        QTest::newRow("endless") << QString("ab").repeated(1000) << QString("ab").repeated(100) + "…";
    }
    void namesLeaveTheWordsAroundThemAlone()
    {
        QFETCH(QString, given);
        const QJsonObject named{{"id", 1}, {"message_id", 1}, {"chat_id", 1}, {"user_id", 1}, {"name", given}, {"title", given},
                                {"user_name", given}, {"chat_name", given}};
        const QJsonObject place{{"lat", 1}, {"lng", 1}, {"title", given}};
        const Message notice = Message::fromJson({{"id", 1}, {"chat_id", 1}, {"meta", QJsonObject{{"user_name", given}, {"target_name", given}}}});
        const ForwardedFrom origin = ForwardedFrom::fromJson(named);
        for (const QString &name : {User::fromJson(named).name, Chat::fromJson(named).name, NewsChannel::fromJson(named).name,
                                    StickerPack::fromJson(named).name, Reaction::fromJson(named).userName, ReadReceipt::fromJson(named).userName,
                                    origin.userName, origin.chatName, notice.systemUserName(), notice.systemTargetName(),
                                    Attachment::fromJson(place).title, GeoTarget::fromJson(place)->title, Checkpoint::fromJson(place)->title})
            QTEST(name, "shown");
    }

    void storageQuota()
    {
        const auto quota = StorageQuota::fromJson({{"storage_used_mb", 12.34}, {"storage_limit_mb", 1024}, {"storage_percent", 1.25}});
        QCOMPARE(quota.usedFormatted(), "12.3 MB");
        QCOMPARE(quota.limitFormatted(), "1024 MB");
        QCOMPARE(quota.percentFormatted(), "1.3%");
        QVERIFY_EXCEPTION_THROWN(StorageQuota::fromJson({{"storage_used_mb", 1}}), JsonError);
    }

    void uploadSurvivesARestart()
    {
        UploadTask task(-5, 7, "/tmp/a.mp4", "op", "video");
        task.text = "look";
        task.customEmoji = {QJsonObject{{"o", 0}}};
        task.originalWidth = 640;
        task.sentAt = QDateTime::fromMSecsSinceEpoch(1'700'000'000'123);
        task.replyToId = 9;
        QJsonObject stored = task.toResurrectJson();
        stored["custom_emoji"] = QJsonArray{QJsonObject{{"o", 0}}, "rubbish"};
        const auto revived = UploadTask::fromResurrectJson(stored);
        QCOMPARE(revived->toResurrectJson(), task.toResurrectJson());
        QCOMPARE(revived->phase(), UploadTask::Failed);
        QVERIFY(task.isActive() && !revived->isActive());
        for (const char *key : {"tempMessageId", "chatId", "filePath"}) {
            QJsonObject damaged = stored;
            damaged[key] = true;
            QVERIFY_EXCEPTION_THROWN(UploadTask::fromResurrectJson(damaged), JsonError);
        }
    }

    void accountNames()
    {
        const AccountScope first, second(1);
        QCOMPARE(first.prefsKey("pin_enabled"), "pin_enabled");
        QCOMPARE(second.prefsKey("pin_enabled"), "s1.pin_enabled");
        QCOMPARE(second.tokenKey(), "auth_token.s1");
        QCOMPARE(second.deviceIdKey(), "kolta.device_id.v2.s1");
        QCOMPARE(first.dbFileName() + " " + second.dbFileName(), "kolta.db kolta_s1.db");
        QCOMPARE(second.toString(), "AccountScope(slot 1)");
        QCOMPARE(AccountScope::slotOfPrefsKey("s1.sound_enabled"), 1);
        QCOMPARE(AccountScope::slotOfPrefsKey("sound_enabled"), 0);
        QCOMPARE(AccountScope::slotOfPrefsKey("s99999999999.x"), 0);
    }
};

QTEST_GUILESS_MAIN(OtherRecordsTest)
#include "other_records_test.moc"
