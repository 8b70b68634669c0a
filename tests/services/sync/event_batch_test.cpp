/*
 * Feeds chat events to EventBatch over a real account database and checks two things: the messages
 * stored afterwards and the Outcome the batch returns. A test stores its starting messages, builds
 * rows with event(), and apply() turns them into LoggedEvents and runs them in one write. What the
 * batch is told beforehand, such as the user's id, clear cutoffs and remembered reactions, sits in
 * the shared field known and has to be set before applying. Ids below zero stand for local copies
 * the service hasn't numbered yet. Event numbers start at 1 in each test, and the tests about
 * clears count on that.
 */
#include "kit/manual_clock.h"
#include "kit/waiting.h"
#include "repositories/chat_clears_repository.h"
#include "repositories/message_rows.h"
#include "repositories/upload_rows.h"
#include "services/sync/event_batch.h"
#include "utils/custom_emoji_text.h"
#include "utils/json.h"

#include <QTemporaryDir>

using namespace Qt::Literals::StringLiterals;

// The JSON payloads below spell this user out as 7, so the constant can't be changed without them.
static constexpr qint64 me = 7;
static constexpr qint64 chat = 42;

class EventBatchTest : public QObject
{
    Q_OBJECT

    ManualClock clock;
    // Declared before the database, so that the database is closed before its directory is
    // removed.
    QTemporaryDir home;
    std::unique_ptr<AccountDatabase> database;
    EventBatch::Known known;
    qint64 lastEvent = 0;

    // No test here advances the clock, so at(5) names the same moment from the first line of a
    // test to its last.
    QDateTime at(int seconds) const { return clock.now().addSecs(seconds); }
    // Built with the program's own toJson, so that the expected meta has the same form as what the
    // batch stores.
    static QByteArray emoji(int id)                     // in a text
    {
        CustomEmojiEntity entity{.length = 2};
        entity.emoji.id = id;
        entity.emoji.thumbUrl = "a.webp";
        return json::compact(entity.toJson());
    }

    // Id, chat and user are written over whatever the JSON says, so a message stored this way
    // belongs to the signed-in user, even when a test later lets somebody else react to it. The
    // time is set after parsing and counts from the clock's now; a created_at in the JSON would be
    // overwritten.
    void store(qint64 id, const QByteArray &json, int seconds = 0)
    {
        QJsonObject fields = json::parseObject(json);
        fields["id"] = id;
        fields["chat_id"] = chat;
        fields["user_id"] = me;
        Message message = Message::fromJson(fields, json::Author::Program);
        message.createdAt = at(seconds);
        resultOf(database->write([&](SQLite::Database &db) { message_rows::upsert(db, message); }));
    }
    std::optional<Message> stored(qint64 id)
    {
        return resultOf(database->read([&](SQLite::Database &db) { return message_rows::find(db, id); }));
    }

    // Id and seq are the same running number. Braced lists are evaluated from left to right, so
    // the events of one apply({...}) are numbered in the order they are written: the first after
    // init() has seq 1, the second seq 2.
    DbChatEvent event(const QString &type, const QByteArray &payload, std::optional<qint64> actor = {}, const QString &key = {})
    {
        ++lastEvent;
        return {.id = lastEvent, .chatId = chat, .seq = lastEvent, .type = type, .actorUserId = actor, .clientOpId = key,
                .payloadJson = payload, .createdAt = clock.now(), .appliedAt = {}};
    }
    // The rows share one EventBatch and one write, so a later event meets what an earlier one has
    // left. Two calls make two batches, and they have in common just the database and known.
    EventBatch::Outcome apply(const QList<DbChatEvent> &rows)
    {
        QList<LoggedEvent> events;
        for (const DbChatEvent &row : rows)
            events << LoggedEvent::read(row);
        return resultOf(database->write([&](SQLite::Database &db) { return EventBatch(db, known).apply(events); }));
    }
    EventBatch::Outcome applyOne(const QString &type, const QByteArray &payload, std::optional<qint64> actor = {}, const QString &key = {})
    {
        return apply({event(type, payload, actor, key)});
    }

private slots:
    // Runs before each test function and before each of its data rows. The new database is opened
    // before the old one is let go, so it needs a file name of its own; the random one also keeps
    // messages from leaking into the next test. Setting lastEvent back makes the seq numbers in
    // the tests predictable.
    void init()
    {
        database = std::make_unique<AccountDatabase>(home.filePath(QUuid::createUuid().toString(QUuid::Id128)));
        known = {};
        known.myUserId = me;
        known.isStopped = std::make_shared<std::atomic<bool>>(false);
        lastEvent = 0;
    }

    // When both sides carry a key, the keys decide alone: "A" against "A" is a match although the
    // text has changed, "A" against "B" is none although the text is equal. When one side has no
    // key, author and text have to agree.
    void aNewMessageTakesOverItsLocalCopy_data()
    {
        QTest::addColumn<QByteArray>("temporary");      // of the signed-in user
        QTest::addColumn<QString>("key");
        QTest::addColumn<QByteArray>("message");
        QTest::addColumn<bool>("isAdopted");
        const QByteArray keyed = R"({"text":"ok","meta":{"client_op_id":"A","effect":"gold"}})";
        const QByteArray bare = R"({"text":"ok"})";
        const QByteArray ok = R"({"id":900,"user_id":7,"text":"ok"})";
        QTest::newRow("same key") << keyed << "A" << QByteArray(R"({"id":900,"user_id":7,"text":"changed"})") << true;
        QTest::newRow("another key is another message") << keyed << "B" << ok << false;
        // The event row itself has no key here. The one in the message's meta has to be found, or
        // the equal text would make this a match.
        QTest::newRow("the key stands in the meta")
            << keyed << QString() << QByteArray(R"({"id":900,"user_id":7,"text":"ok","meta":{"client_op_id":"B"}})") << false;
        QTest::newRow("no key in the event, same text") << keyed << QString() << ok << true;
        QTest::newRow("no key in the copy, same text") << bare << "B" << ok << true;
        QTest::newRow("another author") << bare << QString() << QByteArray(R"({"id":900,"user_id":8,"text":"ok"})") << false;
        QTest::newRow("another text") << bare << QString() << QByteArray(R"({"id":900,"user_id":7,"text":"no"})") << false;
        // Two missing texts don't count as equal; otherwise a message without words could take the
        // place of a copy it has nothing to do with.
        QTest::newRow("no text at all") << QByteArray("{}") << QString() << QByteArray(R"({"id":900,"user_id":7})") << false;
    }

    void aNewMessageTakesOverItsLocalCopy()
    {
        QFETCH(QByteArray, temporary);
        QFETCH(QString, key);
        QFETCH(QByteArray, message);
        QFETCH(bool, isAdopted);
        store(-1000, temporary);
        const auto outcome = applyOne("message_created", R"({"message":)" + message + "}", {}, key);
        QVERIFY(outcome.errors.isEmpty());
        QVERIFY(stored(900));
        // The copy is gone exactly when it was adopted; in the other rows both messages stand side
        // by side.
        QCOMPARE(!stored(-1000), isAdopted);
        // A plain new message adds no entry to the changes, an adoption adds one.
        QCOMPARE(outcome.changes.size(), isAdopted ? 1 : 0);
        if (isAdopted) {
            const auto adopted = std::get<TempAdopted>(outcome.changes.first());
            QCOMPARE(adopted.tempId, -1000);
            QCOMPARE(adopted.realId, 900);
            QCOMPARE(adopted.hasSameKey, key == "A");
        }
        // The event's message has no meta in this case, so the key and the effect can only have
        // come from the local copy.
        if (isAdopted && key == "A") {
            QCOMPARE(stored(900)->clientOpId(), "A");
            QVERIFY(stored(900)->meta->contains("effect"_L1));
        }
    }

    // Somebody has written the same on the telephone, and the file would never be sent.
    void whatReadsTheSameTakesNoPlaceOfAFileOnItsWay()
    {
        store(-1000, R"({"text":"ok","attachments":[{"type":"file"}],"meta":{"client_op_id":"A"}})");
        const DbMediaUpload upload{.tempMessageId = -1000, .chatId = chat, .json = "{}", .createdAt = clock.now()};
        // The upload row is what marks the copy as still on its way. With it, equal author and
        // text are no longer enough for an adoption.
        resultOf(database->write([&](SQLite::Database &db) { upload_rows::upsert(db, upload); }));
        QVERIFY(applyOne("message_created", R"({"message":{"id":900,"user_id":7,"text":"ok"}})").changes.isEmpty());
        QVERIFY(stored(900) && stored(-1000));
        // The same text once more, now with the copy's key: that proves it is the same message,
        // and the upload doesn't stand in the way.
        QCOMPARE(applyOne("message_created", R"({"message":{"id":901,"user_id":7,"text":"ok"}})", {}, "A").changes.size(), 1);
        QVERIFY(!stored(-1000));
    }

    // The copy was written at second 5 and the service says 8. The text from second 6 would now
    // stand above the file it followed, so it moves to 9, one second after it. The text from
    // second 60 is later anyway and keeps its time.
    void anAdoptedFileTakesTheServicesTime()
    {
        store(-1000, R"({"text":"one"})", 10);
        store(-1001, R"({"text":"two","attachments":[{"type":"video","width":640,"height":360}]})", 5);
        store(-1002, R"({"text":"three"})", 6);
        store(-1003, R"({"text":"four"})", 60);
        QJsonObject message = json::parseObject(R"({"id":900,"user_id":7,"text":"two","attachments":[{"type":"video","width":1,"height":2}]})");
        message["created_at"] = json::toIsoUtc(at(8));
        const auto outcome = applyOne("message_created", json::compact(message));
        // No text waits for it; what was written after it stands below it.
        QCOMPARE(stored(900)->createdAt, at(8));
        QCOMPARE(std::get<TempAdopted>(outcome.changes.first()).createdAt, at(8));
        QCOMPARE(stored(-1002)->createdAt, at(9));
        QCOMPARE(stored(-1003)->createdAt, at(60));
        // The measures of the local copy win over the 1 x 2 that the service sends.
        QCOMPARE(stored(900)->attachments.first().width, 640);
        QCOMPARE(stored(900)->attachments.first().height, 360);
    }

    // Events may not touch ids below zero. Such an id in a deletion, an edit or a new message
    // changes nothing, so a text still waiting to be sent can't be altered from outside.
    void whatIsNotSentYetIsOutOfReach()
    {
        store(-1000, R"({"text":"mine"})");
        applyOne("message_deleted", R"({"message_id":-1000})");
        applyOne("message_edited", R"({"id":-1000,"text":"changed"})");
        applyOne("message_created", R"({"id":-7,"user_id":7,"text":"forged","status":"failed"})");
        QCOMPARE(stored(-1000)->text, "mine");
        QVERIFY(!stored(-7));
    }

    // The event repeats a message that is already here in a newer form. Its text is left alone,
    // but the local copy with key "A" still has to go. The place in time comes from the stored
    // message, not from the event: 900 stands at second 20, so the next waiting text moves from 1
    // to 21.
    void aStoredMessageStaysAsItIs()
    {
        store(900, R"({"text":"as edited since"})", 20);
        store(-1000, R"({"text":"x","meta":{"client_op_id":"A"}})");
        store(-1001, R"({"text":"next"})", 1);
        const auto outcome = applyOne("message_created", R"({"id":900,"user_id":8,"text":"first form"})", 8, "A");
        QCOMPARE(stored(900)->text, "as edited since");
        QVERIFY(!stored(-1000));
        QCOMPARE(stored(-1001)->createdAt, at(21));
        QCOMPARE(std::get<TempAdopted>(outcome.changes.first()).createdAt, at(20));
        QCOMPARE(outcome.skipped.toString(), "msg_created_exists=1");
        // A message that was already stored doesn't mark its chat as one with news from somebody
        // else.
        QVERIFY(outcome.foreignChatIds.isEmpty());
    }

    void someNewMessagesAreNotStored()
    {
        // The cutoff includes its own number: the events with seq 1 and 2 are refused, the one
        // with seq 3 isn't. Message 902 is stored already, but its event has seq 2 and so shows
        // that it belongs to the cleared part, and it is removed.
        known.clearCutoffs = {{chat, 2}};
        known.recentlyDeletedIds = {903};
        store(902, R"({"text":"b"})");                  // it came without its number
        const auto outcome = apply({event("message_created", R"({"id":901,"text":"a"})", 8),
                                    event("message_created", R"({"id":902,"text":"b"})", 8),
                                    event("message_created", R"({"message":{"id":903,"text":"c"}})", 8),
                                    event("message_created", R"({"text":"d"})", 8),
                                    event("message_created", R"({"message_id":"905","text":"e"})", 8),
                                    event("message_created", R"({"id":906,"text":"f"})", me)});
        QVERIFY(!stored(901) && !stored(902) && !stored(903));
        // The id came as text and the payload names no author; the author is taken from the
        // event's actor.
        QCOMPARE(stored(905)->userId, 8);
        QCOMPARE(outcome.skipped.toString(), "msg_created_below_clear_cutoff=2, msg_created_recently_deleted=1, msg_created_no_id=1");
        QCOMPARE(outcome.foreignChatIds, QList<qint64>{chat});
        // Skipped events count as applied too, all six of them.
        QCOMPARE(outcome.appliedIds.size(), 6);
    }

    // Each event stands for itself: five of the seven fail, and the deletion at the end still
    // takes effect. What a failing event had done before it failed is undone, which is why the
    // local copy is there again.
    void aFailingEventLeavesNothingBehind()
    {
        store(900, R"({"text":"old"})");
        store(-1000, R"({"text":"x","meta":{"client_op_id":"A"}})");
        // The table refuses one message after its local copy has been taken away.
        resultOf(database->write([](SQLite::Database &db) {
            // ABORT takes back only the refused insert. The removal of the local copy came in an
            // earlier statement, so the batch has to undo that itself.
            db.exec("CREATE TRIGGER refusal BEFORE INSERT ON db_messages WHEN new.id = 902 BEGIN SELECT raise(ABORT, 'no'); END");
        }));
        const auto outcome = apply({event("message_created", R"({"id":902,"text":"x"})", me, "A"),
                                    event("message_edited", R"({"id":900,"text":5})"), event("message_created", "[1]"),
                                    event("message_created", R"({"id":901,"type":5})"), event("surprise", R"({"a":1,"b":2})"),
                                    event("message_read", "{}"), event("message_deleted", R"({"id":900})")});
        QVERIFY(stored(-1000));
        QVERIFY(!stored(900) && !stored(901) && !stored(902));
        // Failed events are listed as applied as well, so the count is seven and not two.
        QCOMPARE(outcome.appliedIds.size(), 7);
        QCOMPARE(outcome.errors.size(), 5);
        // Errors keep the order of the events. The first four events fail, so the fifth error
        // belongs to event 5. It names the keys of the payload but not their values.
        QVERIFY(outcome.errors[4].contains("unknown event type \"surprise\" id=5 payload_keys=[a, b]"));
        QCOMPARE(outcome.changes.size(), 1);
        QCOMPARE(std::get<MessageDeleted>(outcome.changes.first()).messageId, 900);
    }

    // The flag is looked at before the first event already: with it set, not even one id is
    // reported as applied.
    void aStoppedBatchEndsBeforeItsNextEvent()
    {
        known.isStopped = std::make_shared<std::atomic<bool>>(true);
        QVERIFY(applyOne("message_read", "{}").appliedIds.isEmpty());
    }

    // A field that is missing or null leaves the stored value, while an empty one replaces it:
    // null keeps "old", "" erases it. Of the meta, just the custom emoji follow an edit; "effect"
    // stays and the new "x" isn't taken over.
    void anEditChangesWhatItCarries_data()
    {
        QTest::addColumn<QByteArray>("payload");
        QTest::addColumn<QString>("text");
        QTest::addColumn<int>("editedAt");              // seconds from now
        QTest::addColumn<QByteArray>("meta");
        const QByteArray meta = R"({"custom_emoji":[)" + emoji(1) + R"(],"effect":"gold"})";
        // The default QJsonValue is a JSON null, so this payload has a text key without a text.
        const QJsonObject timeOnly{{"message_id", 900}, {"text", QJsonValue()}, {"edited_at", json::toIsoUtc(at(30))}};
        QTest::newRow("text") << QByteArray(R"({"message":{"id":900,"text":"new"}})") << "new" << 0 << meta;
        QTest::newRow("an empty text") << QByteArray(R"({"id":900,"text":""})") << "" << 0 << meta;
        QTest::newRow("time only") << json::compact(timeOnly) << "old" << 30 << meta;
        // An empty list is an instruction: it removes the emoji, and their key goes with them.
        QTest::newRow("emoji removed") << QByteArray(R"({"id":900,"custom_emoji":[]})") << "old" << 0 << QByteArray(R"({"effect":"gold"})");
        // The null at the top level doesn't count as a list, so the one in the meta is used.
        QTest::newRow("emoji in the meta") << R"({"id":900,"custom_emoji":null,"meta":{"custom_emoji":[)" + emoji(2) + R"(],"x":1}})" << "old" << 0
                                           << R"({"custom_emoji":[)" + emoji(2) + R"(],"effect":"gold"})";
        QTest::newRow("a meta without emoji") << QByteArray(R"({"id":900,"meta":{"x":1}})") << "old" << 0 << meta;
    }

    void anEditChangesWhatItCarries()
    {
        QFETCH(QByteArray, payload);
        QFETCH(QString, text);
        QFETCH(int, editedAt);
        QFETCH(QByteArray, meta);
        store(900, R"({"text":"old","meta":{"custom_emoji":[)" + emoji(1) + R"(],"effect":"gold"}})");
        QVERIFY(applyOne("message_edited", payload).errors.isEmpty());
        QCOMPARE(stored(900)->text, text);
        // Without an edited_at the event's own time is taken, which is second 0 here.
        QCOMPARE(stored(900)->editedAt, at(editedAt));
        QCOMPARE(stored(900)->meta, json::parseObject(meta));
    }

    // Once the last key is removed, the message has no meta at all rather than an empty object.
    // The second half edits a message that isn't stored: that is no error, and it doesn't create
    // the message either.
    void aMetaThatBecomesEmptyIsGone()
    {
        store(900, R"({"text":"old","meta":{"custom_emoji":[)" + emoji(1) + "]}}");
        applyOne("message_edited", R"({"id":900,"custom_emoji":[]})");
        QVERIFY(!stored(900)->meta);
        QVERIFY(applyOne("message_edited", R"({"id":901,"text":"unknown","custom_emoji":[1]})").errors.isEmpty());
        QVERIFY(!stored(901));
    }

    // A list in the payload replaces the stored reactions as a whole. Without a list, emoji and
    // action are applied for the actor, user 8, who has one reaction at a time: "c" takes the
    // place of "a". With neither a list nor an action, or without a message id, nothing changes
    // and nothing is told.
    void reactionsFollowTheListOrTheAction_data()
    {
        QTest::addColumn<QByteArray>("payload");
        QTest::addColumn<QString>("reactions");         // "user emoji, ..."; null = nothing is told
        QTest::addColumn<bool>("isAdded");
        QTest::newRow("longer list") << QByteArray(R"({"message_id":900,"reactions":[{"user_id":8,"emoji":"a"},{"user_id":9,"emoji":"b"}]})") << "8 a, 9 b" << true;
        // The message is a string here that holds JSON itself and has to be parsed a second time.
        QTest::newRow("list in the message, as text") << json::compact(QJsonObject{{"message", R"({"id":900,"reactions":[]})"}}) << "" << false;
        QTest::newRow("another emoji") << QByteArray(R"({"message_id":"900","emoji":"c","action":"add"})") << "8 c" << true;
        QTest::newRow("taken back") << QByteArray(R"({"reaction":{"message_id":900},"emoji":"a","action":"remove"})") << "" << false;
        QTest::newRow("no action") << QByteArray(R"({"id":900,"emoji":"a"})") << QString() << false;
        QTest::newRow("no message") << QByteArray(R"({"reactions":[]})") << QString() << false;
    }

    void reactionsFollowTheListOrTheAction()
    {
        QFETCH(QByteArray, payload);
        QFETCH(QString, reactions);
        QFETCH(bool, isAdded);
        store(900, R"({"text":"x","reactions":[{"user_id":8,"emoji":"a"}]})");
        const auto outcome = applyOne("message_reacted", payload, 8);
        const auto message = stored(900);
        QStringList shown;
        for (const Reaction &reaction : message->reactions)
            shown << QString::number(reaction.userId) + ' ' + reaction.emoji;
        // A null string and an empty one differ here: null means that the stored "8 a" is
        // untouched, "" means that no reaction is left.
        QCOMPARE(shown.join(", "), reactions.isNull() ? "8 a" : reactions);
        QCOMPARE(outcome.changes.isEmpty(), reactions.isNull());
        if (!reactions.isNull()) {
            const auto told = std::get<ReactionApplied>(outcome.changes.first());
            QCOMPARE(told.isAdded, isAdded);
            QCOMPARE(told.isOwnMessage, true);
            QCOMPARE(told.actorUserId, 8);
        }
    }

    // Counted lists don't say whether the user is among those counted. The mark on "a" is
    // therefore carried over from the stored reaction, and "b", which is new, gets none.
    void countedReactionsKeepTheMarkOfTheUsersOwn()
    {
        store(900, R"({"text":"x","reactions":[{"emoji":"a","count":2,"reacted":true}]})");
        applyOne("message_reacted", R"({"message_id":900,"reactions":[{"emoji":"a","count":3},{"emoji":"b","count":1}]})", 8);
        const auto reactions = stored(900)->reactions;
        QCOMPARE(reactions.size(), 2);
        QVERIFY(reactions[0].reacted && !reactions[1].reacted);
    }

    // Message 901 isn't stored, so its author can't be looked up; the change is reported all the
    // same, as one to a message that isn't the user's own.
    void aReactionToAMessageFromLongAgoIsToldAsWell()
    {
        const auto outcome = applyOne("message_reacted", R"({"id":901,"emoji":"a","action":"add"})", 8);
        QCOMPARE(outcome.changes.size(), 1);
        const auto told = std::get<ReactionApplied>(outcome.changes.first());
        QVERIFY(told.isAdded && !told.isOwnMessage && told.messageId == 901);
    }

    // The list still has the user's "a", but "b" has been remembered as the newer choice. The "a"
    // of user 7 is dropped and "b" put at the end, which leaves two reactions: "a" of user 8 and
    // "b" of user 7.
    void aFreshOwnReactionOutlivesAnOlderList()
    {
        store(900, R"({"text":"x"})");
        known.reactions.remember(900, me, "b", {}, "Me");
        applyOne("message_reacted", R"({"message_id":900,"reactions":[{"user_id":7,"emoji":"a"},{"user_id":8,"emoji":"a"}]})", 8);
        const auto reactions = stored(900)->reactions;
        QCOMPARE(reactions.size(), 2);
        QCOMPARE(reactions.last().userId, me);
        QCOMPARE(reactions.last().emoji, "b");
    }

    // A list that shows the same own emoji as the remembered one agrees with it, whoever sent the
    // event. A different one is reported in overruled, so that the caller can check which of the
    // two holds.
    void onlyAnotherOwnChoiceIsLookedAtAgain()
    {
        store(900, R"({"text":"x"})");
        known.reactions.remember(900, me, "b", "me.jpg", "Me");
        const auto overruled = [this](const QByteArray &own) {
            QByteArray payload = R"({"message_id":900,"reactions":[{"user_id":7,"emoji":"own"},{"user_id":8,"emoji":"a"}]})";
            payload.replace("own", own);
            return applyOne("message_reacted", payload, 8).overruled.size();
        };
        QCOMPARE(overruled("b"), 0);                    // somebody else has reacted after the user
        QCOMPARE(overruled("a"), 1);
    }

    // An update changes what it carries: lat becomes 3, lng stays 2, and the null heading leaves
    // 90 as it was. Stopping takes "active" out of the JSON rather than writing false.
    void locationsMove_data()
    {
        QTest::addColumn<QString>("type");
        QTest::addColumn<QByteArray>("payload");
        QTest::addColumn<QByteArray>("expected");       // of the attachment's keys
        QTest::newRow("updated") << "location_updated" << QByteArray(R"({"message_id":900,"lat":3,"heading":null,"expires_at":null})")
                                 << QByteArray(R"({"lat":3,"lng":2,"heading":90,"active":true,"live":true})");
        QTest::newRow("stopped") << "location_stopped" << QByteArray(R"({"message_id":900})")
                                 << QByteArray(R"({"lat":1,"lng":2,"heading":90,"live":true})");
        QTest::newRow("destination") << "location_destination" << QByteArray(R"({"message_id":900,"destination":{"lat":5}})")
                                     << QByteArray(R"({"lat":1,"lng":2,"heading":90,"active":true,"live":true,"destination":{"lat":5}})");
    }

    void locationsMove()
    {
        QFETCH(QString, type);
        QFETCH(QByteArray, payload);
        QFETCH(QByteArray, expected);
        // The image has a lat as well and comes first. The event has to find the attachment of
        // type location and leave the image's 9 alone.
        store(900, R"({"attachments":[{"type":"image","lat":9},{"type":"location","lat":1,"lng":2,"heading":90,"live":true,"active":true}]})");
        const auto outcome = applyOne(type, payload);
        // Nine characters are cut off, the length of "location_", so "location_updated" gives
        // "updated".
        QCOMPARE(std::get<LocationChanged>(outcome.changes.first()).kind, type.mid(9));
        QJsonObject attachment = stored(900)->attachments.last().toJson();
        // The expected rows name only what belongs to the location, so these general keys are
        // taken out before comparing.
        for (const auto key : {"id", "type", "path"})
            attachment.remove(QLatin1String(key));
        QCOMPARE(attachment, json::parseObject(expected));
        QCOMPARE(stored(900)->attachments.first().latitude, 9);

        // Location events want the id as a number; "900" as text is ignored, although reactions
        // accept it.
        QVERIFY(applyOne(type, R"({"message_id":"900"})").changes.isEmpty());
        QCOMPARE(applyOne(type, R"({"message_id":901})").changes.size(), 1);     // told, though it is not stored
    }

    // A missing expires_at means different things: in an update the old end stays, in a new start
    // it is erased and the share has no end.
    void aShareThatIsExtendedWithoutAnEndRunsOn()
    {
        store(900, R"({"attachments":[{"type":"location","lat":1,"lng":2,"live":true,"active":true,"expires_at":"2026-01-01T00:00:00Z"}]})");
        applyOne("location_updated", R"({"message_id":900,"lat":3})");
        QVERIFY(stored(900)->attachments.first().expiresAt);
        applyOne("location_started", R"({"message_id":900,"lat":3})");
        QVERIFY(!stored(900)->attachments.first().expiresAt);
    }

    // A clear "for me" counts only when the actor is the signed-in user. A clear for all needs no
    // such comparison, so it works before the user's id is known.
    void aClearErasesWhatCameBefore_data()
    {
        QTest::addColumn<QString>("type");
        QTest::addColumn<qint64>("actor");
        QTest::addColumn<bool>("isKnownUser");
        QTest::addColumn<bool>("isCleared");
        QTest::newRow("for all") << "chat_cleared_for_all" << qint64(8) << true << true;
        QTest::newRow("for all, before anybody is known") << "chat_cleared_for_all" << qint64(8) << false << true;
        QTest::newRow("for me, by me elsewhere") << "chat_cleared_for_me" << me << true << true;
        QTest::newRow("for somebody else") << "chat_cleared_for_me" << qint64(8) << true << false;
    }

    // Stored messages are judged by time: those from second -5 and from the very second of the
    // clear go, the one from second 1 stays. New messages are judged by seq: 903 comes with seq 2
    // and is refused, 904 with seq 3 is stored. The waiting copy -1000 stays in spite of its age.
    void aClearErasesWhatCameBefore()
    {
        QFETCH(QString, type);
        QFETCH(qint64, actor);
        QFETCH(bool, isKnownUser);
        QFETCH(bool, isCleared);
        if (!isKnownUser)
            known.myUserId.reset();
        store(900, R"({"text":"old"})", -5);
        store(901, R"({"text":"this second"})", 0);
        store(902, R"({"text":"later"})", 1);
        store(-1000, R"({"text":"on its way"})", -5);
        const auto outcome = apply({event(type, R"({"cleared_until_seq":2})", actor),
                                    event("message_created", R"({"id":903,"text":"from before"})", 8),
                                    event("message_created", R"({"id":904,"text":"new"})", 8)});
        QCOMPARE(!stored(900) && !stored(901), isCleared);
        QCOMPARE(!stored(903), isCleared);
        QVERIFY(stored(902) && stored(904) && stored(-1000));
        ChatClearsRepository clears(*database);
        QCOMPARE(resultOf(clears.getAllAsSeqCutoffMap()).value(chat), isCleared ? 2 : 0);
        QCOMPARE(outcome.clearCutoffs.value(chat), isCleared ? 2 : 0);

        // A later clear that reaches less far replaces the stored mark, but lets nothing come back meanwhile.
        known.clearCutoffs = outcome.clearCutoffs;
        // The stored mark goes from 2 down to 1, while the outcome still says 2, the higher of the
        // new mark and the one already known.
        const auto second = applyOne(type, R"({"cleared_until_seq":1})", actor);
        QCOMPARE(resultOf(clears.getAllAsSeqCutoffMap()).value(chat), isCleared ? 1 : 0);
        QCOMPARE(second.clearCutoffs.value(chat), isCleared ? 2 : 0);
    }
};

// Starts without a GUI, so the tests need no display. The .moc include below is needed because the
// Q_OBJECT class is defined in a .cpp file.
QTEST_GUILESS_MAIN(EventBatchTest)
#include "event_batch_test.moc"
