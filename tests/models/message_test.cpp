#include "models/message.h"

#include "config/api_config.h"
#include "kit/manual_clock.h"
#include "models/message_meta.h"
#include "record_cases.h"

class MessageTest : public QObject
{
Q_OBJECT

private slots:
    void json_data()
    {
        addRecordCases({
            {"least", R"({"id": 1, "chat_id": 2, "created_at": "2026-01-31T12:00:00Z"})",
             R"({"id": 1, "chat_id": 2, "user_id": 0, "user": null, "text": null, "type": "text", "status": "sent",
                 "reply_to": null, "created_at": "2026-01-31T12:00:00.000Z", "edited_at": null, "attachments": [],
                 "reactions": [], "meta": null})"},
            {"no id", R"({"chat_id": 2})", ""},
            {"a local id", R"({"id": -1700000000000, "chat_id": 2})", ""},
            {"no chat", R"({"id": 1, "chat_id": null})", ""},
            {"numbers as text", R"({"id": "1", "chat_id": "2", "user_id": "3", "reply_to_id": "4"})",
             R"({"id": 1, "chat_id": 2, "user_id": 3, "reply_to_id": 4})"},
            {"meta as text", "{\"id\": 1, \"chat_id\": 2, \"meta\": \"{\\\"effect\\\": \\\"gold\\\"}\"}",
             R"({"meta": {"effect": "gold"}})"},
            {"meta of another kind", R"({"id": 1, "chat_id": 2, "meta": []})", R"({"meta": null})"},
            {"author and quote that can't be read",
             R"({"id": 1, "chat_id": 2, "user": {"name": "x"}, "reply_to": {"id": 9}, "reply_to_id": 9})",
             R"({"user": null, "reply_to": null, "reply_to_id": 9})"},
            {"lists of another kind", R"({"id": 1, "chat_id": 2, "attachments": {"id": 1}, "reactions": [null, 4]})",
             R"({"attachments": [], "reactions": []})"},
            {"everything",
             R"({"id": 1, "chat_id": 2, "user_id": 3, "user": {"id": 3, "name": "Anna"}, "text": "", "type": "honeycomb",
                 "status": "read", "reply_to_id": 4, "reply_to": {"id": 4, "chat_id": 2, "text": "first"},
                 "edited_at": "2026-01-31T12:00:00Z", "media_group_id": "g",
                 "attachments": [{"id": 7, "type": "image", "path": "a.jpg"}],
                 "reactions": [{"emoji": "👍", "user": {"id": 8, "avatar_url": "8.jpg"}}],
                 "forwarded_from": {"user_name": "Boris"}, "honeycomb": {"id": 6, "video_path": "v.mp4", "size": 9},
                 "sticker_path": "stickers/a/1.webp", "sticker_age_restricted": true})",
             R"({"text": "", "edited_at": "2026-01-31T12:00:00.000Z", "media_group_id": "g",
                 "attachments": [{"id": 7, "type": "image", "path": "a.jpg"}],
                 "reactions": [{"emoji": "👍", "user_id": 8, "user_avatar": "8.jpg", "count": 1, "reacted": false}],
                 "forwarded_from": {"user_id": 0, "user_name": "Boris", "is_private_group": false, "is_searchable": true},
                 "honeycomb": {"id": 6, "message_id": 0, "video_url": "v.mp4", "thumbnail_url": "", "duration": 0,
                               "file_size": 9},
                 "sticker_path": "stickers/a/1.webp", "sticker_age_restricted": true})"},
        });
    }
    void json()
    {
        ManualClock clock;
        checkRecordCase<Message>();
    }

    // Whoever writes a message can put megabytes into it, which everybody in the chat would keep.
    void keepsOfTheMetaWhatIsKnown()
    {
        const QString flood(900'000, 'x');
        const QJsonObject emoji{{"o", 0}, {"l", 2}, {"id", 5}, {"pack", 0}, {"e", "🙂"}, {"t", "webp"}, {"url", "a"}, {"thumb", "a"},
                                {"webp", QJsonValue()}, {"paint", false}};
        QJsonObject floodedEmoji = emoji, endlessEmoji = emoji;
        floodedEmoji["x"] = flood;
        endlessEmoji["thumb"] = flood;
        const QJsonObject page{{"url", "https://a.org"}, {"title", "A"}, {"image_width", 300}, {"image_url", "https://a.org/a.png"}};
        QJsonObject floodedPage = page;
        for (const auto key : {"description", "favicon_url", "x"})
            floodedPage[key] = flood;
        const QJsonObject known{{"client_op_id", "key"}, {"no_link_preview", true}, {"call_type", "video"}, {"call_status", QJsonValue()},
                                {"call_duration", "61"}, {"target_name", "Anna"}, {"is_premium", true}, {"effect_path", "a.json"}};
        QJsonObject given = known, kept = known;
        for (const auto key : {"x", "effect"})
            given[key] = flood;
        for (const auto key : {"action", "answered"})
            given[key] = QJsonArray{flood};
        given["custom_emoji"] = QJsonArray{floodedEmoji, endlessEmoji};
        given["link_preview"] = floodedPage;
        given["story_reply"] = QJsonObject{{"story_id", 4}, {"caption", flood}, {"x", flood}};
        kept["answered"] = true;
        kept["custom_emoji"] = QJsonArray{emoji};
        QJsonObject keptPage = page;
        keptPage["description"] = flood.left(10'000);
        kept["link_preview"] = keptPage;
        kept["story_reply"] = QJsonObject{{"story_id", 4}, {"caption", flood.left(10'000)}};

        const QJsonObject message{{"id", 1}, {"chat_id", 2}, {"meta", given}};
        QCOMPARE(Message::fromJson(message).meta, kept);
        const QJsonObject event{{"message", QJsonObject{{"id", 3}, {"custom_emoji", given["custom_emoji"]}, {"reply_to", message}}}};
        const QJsonObject answer = message_meta::withKnown(event)["message"].toObject();
        QCOMPARE(answer["custom_emoji"], kept["custom_emoji"]);
        QCOMPARE(answer["reply_to"]["meta"], kept);
    }

    void quoteIsComparedByValue()
    {
        const QJsonObject json = json::parseObject(R"({"id": 1, "chat_id": 2, "created_at": "2026-01-31T12:00:00Z",
            "reply_to": {"id": 4, "chat_id": 2, "text": "first", "created_at": "2026-01-31T11:00:00Z"}})");
        Message one = Message::fromJson(json);
        const Message two = Message::fromJson(json);
        QVERIFY(one.replyTo.get() != two.replyTo.get() && one == two);
        Message quoted = *one.replyTo;
        quoted.text = "second";
        one.replyTo = std::make_shared<const Message>(quoted);
        QVERIFY(one != two);
    }

    void temporaryIdsNeverMeet()
    {
        ManualClock clock(QDateTime(QDate(2031, 1, 1), QTime(0, 0)));
        const qint64 now = clock.now().toMSecsSinceEpoch();
        const Message first = Message::temporary({.chatId = 5, .createdAt = clock.now(), .text = "hi"});
        const Message second = Message::temporary({.chatId = 5, .createdAt = clock.now()});
        clock.advance(milliseconds(1));
        const Message third = Message::temporary({.chatId = 5, .createdAt = clock.now()});
        QCOMPARE(QList<qint64>({first.id, second.id, third.id}), QList<qint64>({-now, -now - 1, -now - 2}));
        QVERIFY(first.isTemporary() && first.isSending && first.status == MessageStatus::sending);
        clock.set(clock.now().addSecs(-3600));
        QCOMPARE(Message::temporary({.chatId = 5, .createdAt = clock.now(), .previousId = third.id}).id, third.id - 1);
    }

    void stickerAddresses()
    {
        Message message;
        QVERIFY(message.stickerUrl().isNull());
        message.stickerPath = "stickers/cats/1.webp";
        QCOMPARE(message.stickerUrl(), ApiConfig::current().stickerUrl + "/stickers/cats/1.webp");
        for (const QString &stranger : {QString("https://kolta.example.evil.org"), ApiConfig::current().emojiImageUrl + "/gh/stranger"}) {
            message.stickerPath = stranger + "/1.webp";                             // would learn who looks at it
            QVERIFY(message.stickerUrl().isNull());
        }
    }

    void crowdedReactions()
    {
        const auto row = [](const char *emoji, qint64 userId) {
            Reaction reaction;
            reaction.emoji = emoji;
            reaction.userId = userId;
            return reaction;
        };
        const QList<Reaction> mixed{row("a", 0), row("b", 0), row("a", 5), row("c", 6)};
        QCOMPARE(Reaction::collapse(mixed), QList<Reaction>({row("b", 0), row("a", 5), row("c", 6)}));
    }
};

QTEST_GUILESS_MAIN(MessageTest)
#include "message_test.moc"
