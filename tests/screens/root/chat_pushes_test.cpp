#include "kit/manual_clock.h"
#include "kit/test_account.h"
#include "l10n/texts.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/list/chat_list.h"
#include "screens/root/chat_pushes.h"
#include "services/transport/web_socket_service.h"
#include "utils/debug_log_service.h"

#include <QSignalSpy>

using namespace std::chrono_literals;

// What is told of chats where no push service does it.
class ChatPushesTest : public QObject
{
    Q_OBJECT

    ManualClock m_clock;
    standin::Service m_service;
    standin::Id m_anna = 0, m_boris = 0, m_vera = 0, m_gleb = 0;

    static QStringList silences()                               // what the log says of messages that weren't told
    {
        QStringList reasons;
        for (const LogEntry &entry : DebugLogService::instance().entries()) {
            if (entry.text.startsWith("no notification: "))
                reasons << entry.text.section(", ", 1);
        }
        DebugLogService::instance().clear();
        reasons.sort();
        return reasons;
    }

private slots:
    void initTestCase()
    {
        m_service.start();
        m_service.setClock([this] { return m_clock.now(); });
        m_anna = m_service.addUser("Анна");
        m_boris = m_service.addUser("Борис");
        m_vera = m_service.addUser("Вера");
        m_gleb = m_service.addUser("Глеб");
    }

    void whatCameWhileTheLineWasAwayIsToldOnce()
    {
        const standin::Id boris = m_service.personalChat(m_anna, m_boris), vera = m_service.personalChat(m_anna, m_vera);
        const standin::Id gleb = m_service.personalChat(m_anna, m_gleb), seen = m_service.group("Открытая", m_boris, {m_anna});
        const standin::Id muted = m_service.group("Тихая", m_boris, {m_anna}), group = m_service.group("Поход", m_boris, {m_anna});
        m_service.write(m_boris, boris, "слышно?");
        m_service.write(m_vera, vera, "известно");
        m_service.call(m_anna, "POST", QString("/chats/%1/mute").arg(muted));

        TestAccount anna(m_service, m_anna);
        LocaleProvider locale(anna.preferences);
        const Texts texts(locale);
        ScriptedPushPort port;
        QStringList told;
        port.onMessage = [&told](const PushMessage &push) { told << push.data["title"] + ": " + push.data["body"]; };
        ChatPushes pushes(anna.chats(), texts, port);
        const QSignalSpy sounds(&anna.chats().notices(), &ChatNotices::messageSoundDue);
        anna.open();
        anna.chats().setActiveChat(seen);
        rest();                                                 // else the requests of the start would run out of time
        m_clock.advance(30s);

        const WebSocketService &socket = anna.engine->socket;
        m_service.refuseSockets();
        m_service.cutSockets();
        QTRY_VERIFY(!socket.isConnected());
        m_clock.advance(1s);
        m_service.setClock([this] { return m_clock.now().addSecs(-3601); });
        m_service.write(m_gleb, gleb, "вчерашнее");
        m_service.setClock([this] { return m_clock.now(); });
        m_service.write(m_boris, boris, "раз");
        m_service.write(m_boris, boris, "два");
        m_service.write(m_boris, muted, "тихо");
        m_service.call(m_boris, "POST", QString("/chats/%1/members").arg(muted), {{"user_ids", QJsonArray{m_gleb}}});
        m_service.write(m_boris, seen, "на виду");
        standin::EventRule &late = m_service.events("message.sent").once().hold();
        m_service.write(m_boris, group, "идём");
        m_service.call(m_boris, "POST", QString("/chats/%1/members").arg(group), {{"user_ids", QJsonArray{m_gleb}}});        // a notice lies above it
        QVERIFY(told.isEmpty());
        silences();
        m_service.refuseSockets(false);
        m_clock.advance(8s);
        QTRY_COMPARE(told.size(), 2);
        told.sort();
        QCOMPARE(told, QStringList({"Борис: два", "Поход: Борис: идём"}));
        QCOMPARE(sounds.size(), 1);
        QCOMPARE(silences(), QStringList({"it came more than an hour ago", "the chat is in view", "the chat is muted"}));
        late.release();                                         // it is known already
        const standin::Id last = m_service.write(m_boris, muted, "ещё тише");
        QTRY_COMPARE(anna.chats().list().getChat(muted)->lastMessage->id, last);
        QCOMPARE(told.size(), 2);
        QCOMPARE(silences(), QStringList({"it was heard of before, or read", "the chat is muted"}));

        m_clock.advance(30s);
        m_service.cutSockets();
        QTRY_VERIFY(!socket.isConnected());
        m_clock.advance(0s);
        QTRY_VERIFY(anna.isOnline());
        m_service.write(m_vera, vera, "снова слышно");
        QTRY_COMPARE(told.size(), 3);
        QCOMPARE(told.last(), "Вера: снова слышно");
    }
};

QTEST_GUILESS_MAIN(ChatPushesTest)
#include "chat_pushes_test.moc"
