#include "kit/emoji_host.h"
#include "providers/chat/messages/reaction_state.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/home/home_window.h"
#include "service/world/world.h"

using namespace Qt::StringLiterals;

// The button that leads to reactions which the user hasn't seen.
class FreshReactionsTest : public QObject
{
    Q_OBJECT

    EmojiHost m_emojis{"👍❤️🔥"};

private slots:
    void leadsFromOneToTheNext()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Борис"_s), clara = service.addUser(u"Clara"_s);
        const standin::Id chat = service.group(u"Походы"_s, boris, {anna, clara}), other = service.group(u"Другая"_s, boris, {anna});
        QList<standin::Id> messages;
        // Anna writes each fifth message, so 20, 25 and 55, which get the reactions below, are her
        // own.
        for (int i = 0; i < 60; ++i)
            messages += service.write(i % 5 ? boris : anna, chat, u"Сообщение %1"_s.arg(i));
        HomeWindow home(service, anna);
        const auto react = [&](standin::Id user, standin::Id message, const QString &emoji) {
            service.call(user, u"POST"_s, u"/messages/%1/react"_s.arg(message), {{"emoji", emoji}});
        };
        const auto screen = [&]() -> ChatScreenItem & { return static_cast<ChatScreenItem &>(home.driver().item(u"chatScreen"_s)); };
        home.openChat(chat);
        // Leaving the chat matters: reactions to messages on screen would be seen as they arrive,
        // and nothing would stay unseen.
        home.openChat(other);
        react(boris, messages[20], u"👍"_s);
        react(boris, messages[25], u"👍"_s);
        react(boris, messages[55], u"🔥"_s);
        QTRY_COMPARE(home.account.chats().reactions().getUnseenReactionIds(chat), (QList<qint64>{messages[55], messages[25], messages[20]}));
        const auto held = [&] {
            // Read from the service and not from the client; a set, since the order of the keys
            // doesn't matter here.
            const QList<standin::Id> ids = service.with([&](standin::World &world) { return world.chat(chat).member(anna)->unseenReactions.keys(); });
            return QSet<standin::Id>(ids.begin(), ids.end());
        };
        home.openChat(chat);
        FreshReactions &reactions = *screen().messages()->reactions();
        QTRY_VERIFY(reactions.isMarked(messages[55]));             // it is in sight
        QTRY_COMPARE(held(), (QSet<standin::Id>{messages[25], messages[20]}));
        QCOMPARE(reactions.unseen(), 2);
        home.driver().picture(u"reactions-unseen"_s);

        // Message 20 is unseen already, so the count stays 2: messages are counted, not reactions.
        react(clara, messages[20], u"❤️"_s);                       // the latest comes first again
        QTRY_VERIFY(reactions.isMarked(messages[20]));
        pass(100);
        QCOMPARE(reactions.unseen(), 2);
        home.driver().click(u"unseenReactionsButton"_s);
        // Compared without waiting, so the count has to drop within the click itself.
        QCOMPARE(reactions.unseen(), 1);
        QTRY_VERIFY(screen().list()->view()->isBuilt(messages[20]));
        QTRY_VERIFY(reactions.isMarked(messages[20]));
        pass(250);
        home.driver().picture(u"reactions-next"_s);
        if (reactions.unseen() > 0)                                 // the next may be in sight beside it
            home.driver().click(u"unseenReactionsButton"_s);
        QTRY_VERIFY(!home.driver().find(u"unseenReactionsButton"_s));
        QTRY_VERIFY(screen().list()->view()->isBuilt(messages[25]));
        QTRY_VERIFY(!reactions.isMarked(messages[20]) && !reactions.isMarked(messages[25]));
        QTRY_VERIFY(held().isEmpty());
        // The list now stands near the older messages, so 55 is out of sight and counts as unseen
        // until the scroll below.
        react(clara, messages[55], u"👍"_s);
        QTRY_COMPARE(reactions.unseen(), 1);
        screen().list()->scrollToBottom();                          // also who scrolls there sees it
        QTRY_VERIFY(held().isEmpty());
        QTRY_COMPARE(home.list().getChat(chat)->unseenReactionsCount, 0);
    }
};

QTEST_MAIN(FreshReactionsTest)
#include "fresh_reactions_test.moc"
