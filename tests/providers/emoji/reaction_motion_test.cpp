#include "providers/emoji/reaction_motion.h"

#include "kit/manual_clock.h"
#include "kit/test_client.h"
#include "platform/folders.h"
#include "services/emoji/reaction_animations_service.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class ReactionMotionTest : public QObject
{
    Q_OBJECT

    static MessagePtr message(qint64 id, const QString &operation = {})
    {
        Message message;
        message.id = id;
        if (!operation.isNull())
            message.meta = QJsonObject{{"client_op_id", operation}};
        return std::make_shared<const Message>(message);
    }

private slots:
    void movesNowAndThen()
    {
        ManualClock clock;
        TestClient client(u"http://127.0.0.1:9"_s);
        ReactionAnimationsService animations(client.api, Folders::below(client.home.path(), client.home.path()));
        ReactionMotion motion(animations, client.preferences);
        QVERIFY(motion.takePlay(5, u"👍"_s) && motion.takeBurst(5, u"👍"_s));
        QVERIFY(motion.takePlay(6, u"👍"_s) && motion.takePlay(5, u"🔥"_s));
        clock.advance(30s);
        QVERIFY(motion.takeBurst(5, u"👍"_s) && !motion.takePlay(5, u"👍"_s));
        clock.advance(270s);
        QVERIFY(motion.takePlay(5, u"👍"_s));
    }

    void remembersWhatWasSeen()
    {
        ManualClock clock;
        TestClient client(u"http://127.0.0.1:9"_s);
        ReactionAnimationsService animations(client.api, Folders::below(client.home.path(), client.home.path()));
        ReactionMotion motion(animations, client.preferences);
        QVERIFY(motion.takeFirstSight(message(-3, u"op"_s)));
        QVERIFY(!motion.takeFirstSight(message(8, u"op"_s)));       // the same, sent
        QVERIFY(motion.takeStickerEffect(*message(8, u"op"_s)) && motion.hadStickerEffect(*message(8, u"op"_s)));
        QVERIFY(motion.takeStickerEffect(*message(-3)) && !motion.hadStickerEffect(*message(-3)));      // it gets another id
        for (qint64 id = 1; id < 4999; ++id)
            motion.takeFirstSight(message(id));
        QVERIFY(!motion.takeFirstSight(message(8, u"op"_s)));
        QVERIFY(motion.takeFirstSight(message(5000)));              // pushes out the first
        clock.advance(2s);

        ReactionMotion later(animations, client.preferences);       // after a restart
        QVERIFY(!later.takeFirstSight(message(1)) && !later.takeFirstSight(message(5000)));
        QVERIFY(later.takeFirstSight(message(8, u"op"_s)));
    }
};

QTEST_GUILESS_MAIN(ReactionMotionTest)
#include "reaction_motion_test.moc"
