#include "config/api_config.h"
#include "models/account_scope.h"
#include "models/call.h"
#include "models/call_settings.h"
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
