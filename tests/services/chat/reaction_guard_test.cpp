/*
 * Checks that the user's own latest reaction holds against lists from the service that don't know
 * of it yet. A guard remembers the choice for one message, and reconciling a list puts that choice
 * in place of whatever the list says of the same user. The same rule exists for raw JSON and for
 * parsed reactions, and the tests expect both to agree. Time comes from a manual clock, so the
 * limit is tried to the second without waiting.
 */
#include "kit/manual_clock.h"
#include "services/chat/reaction_guard.h"
#include "utils/json.h"

#include <QTest>

using namespace std::chrono_literals;

static constexpr qint64 me = 7;

class ReactionGuardTest : public QObject
{
    Q_OBJECT

    ManualClock clock;

private slots:
    void theLatestChoiceHoldsForHalfAMinute_data()
    {
        QTest::addColumn<QString>("emoji");             // null = taken back
        QTest::addColumn<QString>("avatar");
        QTest::addColumn<QByteArray>("incoming");
        QTest::addColumn<QByteArray>("expected");       // of both forms
        const QByteArray other = R"({"user_id":8,"emoji":"b"})";
        // Own comes before the other person's reaction and kept after it, so a row also states
        // that the guarded reaction moves to the end. The pieces bring their own commas: own ends
        // with one, kept starts with one, and both may be empty.
        const auto row = [&](const char *name, const QString &emoji, const QString &avatar, const QByteArray &own, const QByteArray &kept) {
            QTest::newRow(name) << emoji << avatar << QByteArray('[' + own + other + ']') << QByteArray('[' + other + kept + ']');
        };
        row("added", "a", "me.jpg", "", R"(,{"user_id":7,"emoji":"a","user_name":"Me","user_avatar":"me.jpg"})");
        row("taken back", {}, {}, R"({"user_id":7,"emoji":"a"},)", "");
        // The emoji is the remembered one, but name and picture are taken from the incoming entry,
        // not from "Me".
        row("replaced", "a", {}, R"({"user_id":7,"emoji":"c","user_name":"Anna","user_avatar":"x.jpg"},)",
            R"(,{"user_id":7,"emoji":"a","user_name":"Anna","user_avatar":"x.jpg"})");
        row("known already", "a", {}, R"({"user_id":7,"emoji":"a","user_name":"Anna"},)", R"(,{"user_id":7,"emoji":"a","user_name":"Anna"})");
        // Here the entry has no picture, so the remembered one fills the gap while the name stays
        // "Anna".
        row("known without a picture", "a", "me.jpg", R"({"user_id":7,"emoji":"a","user_name":"Anna"},)",
            R"(,{"user_id":7,"emoji":"a","user_name":"Anna","user_avatar":"me.jpg"})");
    }

    void theLatestChoiceHoldsForHalfAMinute()
    {
        QFETCH(QString, emoji);
        QFETCH(QString, avatar);
        QFETCH(QByteArray, incoming);
        QFETCH(QByteArray, expected);
        const QJsonArray raw = QJsonDocument::fromJson(incoming).array();
        const QJsonArray kept = QJsonDocument::fromJson(expected).array();
        ReactionGuard guard;
        guard.remember(900, me, emoji, avatar, "Me");
        // A copy carries the remembered choice with it and must give the same result as the guard
        // it was taken from.
        const ReactionGuard snapshot = guard;
        // At exactly 30 seconds the choice still holds; one second more, further down, and the
        // list passes unchanged.
        clock.advance(30s);
        QCOMPARE(snapshot.reconcileJson(900, raw), kept);
        QCOMPARE(guard.reconcile(900, json::records<Reaction>(raw)), json::records<Reaction>(kept));
        // The choice belongs to message 900, so the list of another message is left alone.
        QCOMPARE(guard.reconcileJson(901, raw), raw);
        clock.advance(1s);
        QCOMPARE(guard.reconcileJson(900, raw), raw);
        QCOMPARE(guard.reconcile(900, json::records<Reaction>(raw)), json::records<Reaction>(raw));
    }

    void aClockThatIsSetBackProlongsNothing()
    {
        const QJsonArray raw{QJsonObject{{"user_id", me}, {"emoji", "b"}}};     // chosen since on another device
        ReactionGuard guard;
        guard.remember(900, me, "a", {}, "Me");
        // After both steps the clock reads 59 minutes 29 seconds before the moment of choosing,
        // yet 31 seconds have passed. A limit kept as a time of day would still hold here.
        clock.set(clock.now().addSecs(-3600));
        clock.advance(31s);
        QCOMPARE(guard.reconcileJson(900, raw), raw);
    }
};

QTEST_GUILESS_MAIN(ReactionGuardTest)
#include "reaction_guard_test.moc"
