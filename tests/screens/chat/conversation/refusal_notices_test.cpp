/*
 * Checks that a failure is still told in a toast when the person has turned away from where it
 * arose, or when no request to the service was involved. Three of the four tests set a rule on the
 * service that refuses a request. Where the person has to leave the chat first, hold() keeps the
 * answer back until the other chat is open, and release() then lets it arrive. The last test locks
 * the program or takes its focus away instead, and expects the toast only on return.
 */
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/media/audio_provider.h"
#include "screens/chat/chat_of_two.h"
#include "services/chat/recent_reactions.h"

using namespace Qt::StringLiterals;

// What the service refuses is told to somebody who has gone on to something else.
class RefusalNoticesTest : public QObject, ChatOfTwo
{
    Q_OBJECT

    ChatProvider &chats() { return m_home->account.chats(); }

    // Goes through the window, since pinning has to be confirmed before the request is sent.
    void pin(standin::Id message)
    {
        driver().click(u"bubble%1"_s.arg(message), Qt::RightButton);
        driver().click(u"pinItem"_s);
        driver().click(u"confirmButton"_s);
    }

private slots:
    // QtTest runs init() and cleanup() around each data row, so no rule or toast is meant to pass
    // from one deed to the next.
    void init() { begin(); }
    void cleanup() { end(); }

    void namesTheChatThatWasLeft_data()
    {
        // The deed chooses the action and the refused path, and ends the picture's name. The
        // notice has to begin with the name of the chat that was left.
        QTest::addColumn<QString>("deed");
        QTest::addColumn<QString>("notice");
        QTest::newRow("edit") << u"edit"_s << u"Борис: не удалось изменить сообщение"_s;
        QTest::newRow("delete") << u"delete"_s << u"Борис: не удалось удалить"_s;
        QTest::newRow("react") << u"react"_s << u"Борис: не удалось отправить реакцию"_s;
        QTest::newRow("pin") << u"pin"_s << u"Борис: не удалось закрепить"_s;
        QTest::newRow("contact") << u"contact"_s << u"Борис: error"_s;
        QTest::newRow("clear") << u"clear"_s << u"Борис: не удалось очистить чат"_s;
    }
    void namesTheChatThatWasLeft()
    {
        QFETCH(QString, deed);
        QFETCH(QString, notice);
        const standin::Id friends = m_service->group(u"Друзья"_s, m_boris, {m_anna});
        const standin::Id message = m_service->write(m_anna, m_chat, u"Привет"_s);
        // Boris adds Anna, so that the chat offers her the button which the contact deed clicks.
        m_service->call(m_boris, u"POST"_s, u"/contacts"_s, {{u"user_id"_s, m_anna}});
        open(m_chat);
        QTRY_VERIFY(chats().messages().findLoadedMessage(m_chat, message));
        static const QHash<QString, QString> calls{{u"clear"_s, u"/v2/chats/*/clear"_s}, {u"pin"_s, u"/chats/*/pin"_s}, {u"contact"_s, u"/contact-requests/*/accept"_s}};
        // Set before the deed, or the request would get its ordinary answer. Edit, delete and
        // react aren't in the table and share the path of messages; clear, pin and contact have
        // their own.
        standin::Rule &refusal = m_service->on(u"*"_s, calls.value(deed, u"/v2/messages/**"_s)).answer(403).hold();
        // A deed that isn't named here ends up clearing the chat, so a new row needs a branch, and
        // a path in the table unless it calls /v2/messages.
        if (deed == "edit"_L1)
            chats().actions().editMessage(m_chat, message, u"Пока"_s, {});
        else if (deed == "delete"_L1)
            chats().actions().deleteMessage(m_chat, message, true);
        else if (deed == "react"_L1)
            chats().reactions().toggleReaction(message, u"🚀"_s, {}, {});
        else if (deed == "pin"_L1)
            pin(message);
        else if (deed == "contact"_L1)
            driver().click(u"acceptContact"_s);
        else
            m_home->list().clearChat(m_chat, true);
        // The request has reached the service and hangs there; only now may the chat be left.
        QTRY_COMPARE(refusal.waiting(), 1);
        driver().click(u"chat%1"_s.arg(friends));
        // Without this wait the refusal could arrive while the old chat is still the active one.
        QTRY_COMPARE(chats().session().activeChatId, friends);
        refusal.release();
        QTRY_COMPARE(toast(), notice);
        // Runs for each deed but tells something only for react: a refused reaction mustn't count
        // as recently used.
        QVERIFY(!m_home->providers.all.recentReactions.current().contains(u"🚀"_s));
        pass(300);
        driver().picture(u"refused-elsewhere-"_s + deed);
    }

    void tellsWhatNeitherSoundsNorOpens()
    {
        m_service->write(m_boris, m_chat, u"Привет"_s);
        open(m_chat);
        // Makes the scripted machine fail to open the link, so no real program for calls is
        // started.
        m_home->account.machine.opener.failure = u"no handler"_s;
        m_home->screens.links.openPage(QUrl(u"tel:+79990000000"_s));
        QTRY_COMPARE(toast(), u"На этом компьютере нечем позвонить по номеру"_s);
        AudioProvider::Item voice;
        voice.file.id = 1;
        voice.file.type = u"voice"_s;
        voice.file.path = u"sounds/gone.ogg"_s;
        voice.chatId = m_chat;
        m_home->providers.all.audio.play(voice);
        // The toast about the call may still be up; the comparison is repeated until the text has
        // changed.
        QTRY_COMPARE(toast(), u"Не удалось воспроизвести запись"_s);
    }

    void tellsThatAnAnswerWasNotTaken_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QString>("notice");
        // The same refused answer is worded by its status: 410 has a text of its own, 404 gets the
        // general one.
        QTest::newRow("too late") << 410 << u"Kolta: ссылка уже использована или устарела"_s;
        QTest::newRow("only on its page") << 404 << u"Kolta: не удалось отправить"_s;
    }
    void tellsThatAnAnswerWasNotTaken()
    {
        QFETCH(int, status);
        QFETCH(QString, notice);
        const standin::Id official = m_service->addOfficial(u"Kolta"_s), questions = m_service->personalChat(m_anna, official);
        m_service->write(m_boris, m_chat, u"Привет"_s);
        m_service->write(official, questions, u"Это вы?\n❌ Нет: https://%1/l/question/no"_s.arg(m_service->origin().section(u"://"_s, 1)));
        open(questions);
        standin::Rule &refusal = m_service->on(u"POST"_s, u"/l/*/*"_s).answer(status).hold();
        driver().click(u"officialAction0"_s);
        QTRY_COMPARE(refusal.waiting(), 1);
        driver().click(u"chat%1"_s.arg(m_chat));
        // The button's absence shows that the official chat has been left before the answer comes.
        QTRY_VERIFY(!driver().find(u"officialAction0"_s));
        refusal.release();
        QTRY_COMPARE(toast(), notice);
    }

    void waitsUntilSomebodyLooks()
    {
        const standin::Id message = m_service->write(m_anna, m_chat, u"Привет"_s);
        open(m_chat);
        QTRY_VERIFY(chats().messages().findLoadedMessage(m_chat, message));
        resultOf(m_home->security.setPin(u"1111"_s));
        m_home->security.lock();
        // Not held: the refusal comes at once, while the program is locked.
        standin::Rule &refusal = m_service->on(u"DELETE"_s, u"/v2/messages/*"_s).answer(403);
        chats().actions().deleteMessage(m_chat, message, true);
        QTRY_COMPARE(refusal.count(), 1);
        // That no toast came can't be waited for. So the refusal is counted and the message found
        // in the store first, and only then does an empty toast mean something.
        QTRY_VERIFY(chats().messages().findLoadedMessage(m_chat, message));
        QVERIFY(toast().isEmpty());
        m_home->security.unlock();
        // Only the ending is compared, so the test doesn't settle whether the chat is named.
        QTRY_VERIFY(toast().endsWith(u"удалить"_s));

        // The first toast has to go, or the next check for an empty one would fail on it.
        m_home->stage.look.toast.dismiss();
        // Focus and attendance are set together, so the two never disagree about whether somebody
        // is looking.
        const auto look = [&](bool isLooking) {
            chats().setAppFocused(isLooking);
            m_home->stage.look.attendance.setSeen(isLooking);
        };
        look(false);
        chats().actions().deleteMessage(m_chat, message, true);
        // The rule from above still holds and goes on counting, hence 2.
        QTRY_COMPARE(refusal.count(), 2);
        QTRY_VERIFY(chats().messages().findLoadedMessage(m_chat, message));
        QVERIFY(toast().isEmpty());
        look(true);
        QTRY_VERIFY(toast().endsWith(u"удалить"_s));
    }
};

// The class with Q_OBJECT is declared in this .cpp, so its moc file has to be included here, after
// the class.
QTEST_MAIN(RefusalNoticesTest)
#include "refusal_notices_test.moc"
