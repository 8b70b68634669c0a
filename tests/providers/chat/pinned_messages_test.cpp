/*
 * Checks how a PinnedMessagesProvider keeps the pinned ids and message bodies of a chat in step
 * with the service, the socket and the stored preferences. Changes reach it by its own requests,
 * by socket events, by a fetched list or by a direct applyRemoteChange(), and the tests look at
 * the result through ids(), getPinnedMessageBody() and storedKeys(). Many of them hold back an
 * answer, change something meanwhile and then release it, because a late answer must not undo what
 * is newer.
 */
#include "kit/test_client.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "service/service.h"
#include "services/chat/chat_service.h"
#include "services/chat/user_patch.h"
#include "services/transport/web_socket_service.h"

class PinnedMessagesTest : public QObject
{
    Q_OBJECT

    struct Client : TestClient
    {
        Client(const standin::Service &service, standin::Id user)
            : TestClient(service.origin(), const_cast<standin::Service &>(service).issueToken(user))
        {
            socket.subscribeToUser(user);
        }

        // Replaces the provider alone. Preferences and accounts stay, so the new one finds what
        // the old one stored, as after a restart of the program. The new one is built before the
        // old one is destroyed, so for a moment both exist.
        void restart() { pins = std::make_unique<PinnedMessagesProvider>(api, chats, socket, preferences, accounts); }

        // The order of these members matters: chats takes the socket, and pins takes both, so each
        // must be declared after what it uses. They are destroyed the other way round.
        WebSocketService socket{api};
        ChatService chats{api, socket};
        std::unique_ptr<PinnedMessagesProvider> pins =
            std::make_unique<PinnedMessagesProvider>(api, chats, socket, preferences, accounts);
    };

    using Ids = QList<qint64>;

    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<Client> m_client;
    standin::Id m_anna = 0;
    standin::Id m_boris = 0;
    standin::Id m_chat = 0;
    Ids m_messages;

    PinnedMessagesProvider &pins() { return *m_client->pins; }
    Ids ids() { return pins().getPinnedMessageIds(m_chat); }
    // Reads through the current account scope, so only keys of the account in use are seen.
    QStringList storedKeys() const { return AccountPrefs(m_client->preferences, m_client->accounts.scope()).getKeys(); }

    // Goes straight to the service in the name of the given user. The provider under test is not
    // involved and has to learn of the pin from outside.
    void pinAs(standin::Id user, qint64 message)
    {
        m_service->call(user, "POST", QString("/chats/%1/pin").arg(m_chat), {{"message_id", message}});
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser("Anna");
        m_boris = m_service->addUser("Boris");
        m_chat = m_service->personalChat(m_anna, m_boris);
        m_messages.clear();
        for (const char *text : {"one", "two", "three"})
            m_messages.append(m_service->write(m_boris, m_chat, text));
        m_client = std::make_unique<Client>(*m_service, m_anna);
    }

    void cleanup()
    {
        m_client.reset();
        m_service.reset();
    }

    void pinsOfOthersComeAtOnceAndWithTheNextConnection()
    {
        // This pin is made before the socket connects, so no event tells of it. It has to come
        // with the connection, while the second one, below, comes as an event.
        pinAs(m_boris, m_messages[0]);
        m_client->socket.subscribeToChat(m_chat);
        resultOf(m_client->socket.connect());
        QTRY_COMPARE(ids(), Ids{m_messages[0]});
        pinAs(m_boris, m_messages[1]);
        QTRY_COMPARE(ids(), (Ids{m_messages[1], m_messages[0]}));
        // The event names the chat but no message, which ends all pins of that chat and removes
        // its stored keys.
        m_service->sendToChat(m_chat, "chat.pin.unset", {{"chat_id", m_chat}});
        QTRY_COMPARE(ids(), Ids());
        QVERIFY(storedKeys().isEmpty());
    }

    void aChangeIsMergedByWhatItNames()
    {
        int changes = 0;
        connect(&pins(), &PinnedMessagesProvider::changed, this, [&] { ++changes; });
        // The newest pin goes to the front: 1 and then 2 gives {2, 1}.
        pins().applyRemoteChange(m_chat, 1, {}, false);
        pins().applyRemoteChange(m_chat, 2, {}, false);
        QCOMPARE(ids(), (Ids{2, 1}));
        // Neither a pin that is already there nor a change that names nothing may emit changed(),
        // so the count stays at 2.
        pins().applyRemoteChange(m_chat, 1, {}, false);
        pins().applyRemoteChange(m_chat, {}, {}, false);
        QCOMPARE(changes, 2);
        // When a full list comes along, it replaces what is kept: {2, 1} becomes {3, 1}. Without a
        // list, as in the next call, only the named message is taken out, which leaves {1}.
        pins().applyRemoteChange(m_chat, 2, Ids{3, 1}, true);
        QCOMPARE(ids(), (Ids{3, 1}));
        pins().applyRemoteChange(m_chat, 3, {}, true);
        QCOMPARE(ids(), Ids{1});
    }

    void theyAreThereBeforeTheServiceAnswers()
    {
        pins().load();
        resultOf(pins().pin(m_chat, m_messages[0]));            // while the list is on its way
        QTRY_COMPARE(ids(), Ids{m_messages[0]});
        resultOf(pins().ensurePinnedBodyLoaded(m_chat, m_messages[0]));
        // With the service stopped, the ids and the body can only come from the preferences.
        m_service->stop();
        m_client->restart();
        pins().load();
        QCOMPARE(ids(), Ids{m_messages[0]});
        QCOMPARE(pins().getPinnedMessageBody(m_chat, m_messages[0])->text, "one");
        pins().clear();
        QVERIFY(ids().isEmpty() && storedKeys().isEmpty());
    }

    // An edit is told to what is kept, and what nobody told is asked for.
    void theyFollowEdits()
    {
        resultOf(pins().pin(m_chat, m_messages[0]));
        resultOf(pins().ensurePinnedBodyLoaded(m_chat, m_messages[0]));
        const auto text = [this] { return pins().getPinnedMessageBody(m_chat, m_messages[0])->text; };
        // The callback gets the kept message and returns the one to keep instead.
        pins().changeBody(m_chat, m_messages[0], [](Message message) {
            message.text = "changed";
            return message;
        });
        QCOMPARE(text(), "changed");
        UserPatch author;
        author.userId = m_boris;
        author.name = "Borya";
        pins().patchAuthor(author);
        QCOMPARE(pins().getPinnedMessageBody(m_chat, m_messages[0])->user->name, "Borya");
        // The socket is not connected in this test, so the client hears nothing of this edit.
        // After the restart it shows the stored "changed" until ensurePinnedBodyLoaded() fetches
        // the message anew, even though a body is already there.
        m_service->call(m_boris, "PUT", QString("/chats/%1/messages/%2").arg(m_chat).arg(m_messages[0]), {{"text", "changed again"}});
        m_client->restart();
        pins().load();
        QCOMPARE(text(), "changed");
        resultOf(pins().ensurePinnedBodyLoaded(m_chat, m_messages[0]));
        QCOMPARE(text(), "changed again");
    }

    void aRefusedPinIsTakenBack()
    {
        m_service->on("POST", "/chats/*/pin").once().answer(422);
        auto refused = pins().pin(m_chat, m_messages[0]);
        // The pin shows before the service has answered.
        QCOMPARE(ids(), Ids{m_messages[0]});
        resultOf(pins().pin(m_chat, m_messages[1]));
        QVERIFY_EXCEPTION_THROWN(resultOf(std::move(refused)), ApiException);
        // Only the refused pin is taken out. Going back to the state before the first request
        // would lose the second pin as well.
        QCOMPARE(ids(), Ids{m_messages[1]});
    }

    void unpinningTakesTheNewestAndKnowsTheOlderRoute()
    {
        // With nothing pinned there is nothing to name, so no request is sent.
        resultOf(pins().unpin(m_chat));
        QVERIFY(m_service->requests("DELETE", "/**").isEmpty());
        resultOf(pins().pin(m_chat, m_messages[0]));
        resultOf(pins().pin(m_chat, m_messages[1]));

        m_service->on("DELETE", "/chats/*/pin/*").once().answer(500);
        QVERIFY_EXCEPTION_THROWN(resultOf(pins().unpin(m_chat, m_messages[0])), ApiException);
        // The refused unpin puts the message back in its old place, behind the newer one, and not
        // at the front.
        QCOMPARE(ids(), (Ids{m_messages[1], m_messages[0]}));

        // A 404 on the route with a message id makes the provider try the route without one. As no
        // message was named, the newest pin goes and the first stays.
        m_service->on("DELETE", "/chats/*/pin/*").once().answer(404);
        resultOf(pins().unpin(m_chat));
        QCOMPARE(ids(), Ids{m_messages[0]});
        QCOMPARE(m_service->requests("DELETE", "/chats/*/pin").size(), 1);
    }

    void aMessageThatIsPinnedAgainIsLoadedAgain()
    {
        resultOf(pins().pin(m_chat, m_messages[0]));
        resultOf(pins().ensurePinnedBodyLoaded(m_chat, m_messages[0]));
        m_service->on("DELETE", "/chats/*/pin/*").once().answer(500);
        QVERIFY_EXCEPTION_THROWN(resultOf(pins().unpin(m_chat)), ApiException);
        // The refusal has brought the pin back, and after this call its body must be there too,
        // whatever the unpin did to it.
        resultOf(pins().ensurePinnedBodyLoaded(m_chat, m_messages[0]));
        QVERIFY(pins().getPinnedMessageBody(m_chat, m_messages[0]));
    }

    void aListFromBeforeThePinDoesNotTakeItAway()
    {
        auto &slow = m_service->on("GET", "/chats/pins").once().hold();
        auto refresh = pins().refreshFromServer();
        QTRY_COMPARE(slow.waiting(), 1);
        resultOf(pins().pin(m_chat, m_messages[0]));
        // The list was asked for before the pin and arrives after it was confirmed, so its content
        // must not decide about that message.
        slow.release();
        resultOf(std::move(refresh));
        QCOMPARE(ids(), Ids{m_messages[0]});
    }

    void aListThatLeavesAChatOutEndsItsPins()
    {
        pins().applyRemoteChange(m_chat, m_messages[0], {}, false);
        resultOf(pins().ensurePinnedBodyLoaded(m_chat, m_messages[0]));
        // A pin with its body loaded takes two keys. Chats 77 and 78 below have ids but no bodies
        // and take one each.
        QCOMPARE(storedKeys().size(), 2);
        // The value of a chat may be a single id or an array, and ids may be strings or numbers:
        // "5" gives {5}, and ["6",7,"y"] gives {6, 7}. The chat "x" and the id "y" are no numbers
        // and are skipped.
        m_service->on("GET", "/chats/pins").answer(200, R"({"pins":{"77":"5","x":[1],"78":["6",7,"y"]}})");
        resultOf(pins().refreshFromServer());
        QVERIFY(ids().isEmpty());
        QCOMPARE(pins().getPinnedMessageIds(77), Ids{5});
        QCOMPARE(pins().getPinnedMessageIds(78), (Ids{6, 7}));
        QCOMPARE(storedKeys(), QStringList({"pins2_77", "pins2_78"}));
    }

    void aMessageThatComesAfterItsPinIsGoneIsDropped()
    {
        resultOf(pins().pin(m_chat, m_messages[0]));
        auto &slow = m_service->on("GET", "/chats/*/messages").once().hold();
        auto fetch = pins().ensurePinnedBodyLoaded(m_chat, m_messages[0]);
        // The first fetch is still held, yet this call ends at once and sends no second request.
        resultOf(pins().ensurePinnedBodyLoaded(m_chat, m_messages[0]));
        QTRY_COMPARE(slow.waiting(), 1);
        resultOf(pins().unpin(m_chat));
        slow.release();
        resultOf(std::move(fetch));
        // The body arrives for a message that is no longer pinned, so it must not be kept.
        QVERIFY(!pins().getPinnedMessageBody(m_chat, m_messages[0]));
        QCOMPARE(m_service->requests("GET", "/chats/*/messages").size(), 1);
    }

    void anotherAccountIsNotTouchedByALateRefusal()
    {
        auto &slow = m_service->on("POST", "/chats/*/pin").once().answer(422).hold();
        auto refused = pins().pin(m_chat, m_messages[0]);
        QTRY_COMPARE(slow.waiting(), 1);
        pins().resetForAccount();
        // The same message is now pinned under the new account. The late 422 still throws for
        // whoever waits on the old request, but must leave this pin alone.
        pins().applyRemoteChange(m_chat, m_messages[0], {}, false);
        slow.release();
        QVERIFY_EXCEPTION_THROWN(resultOf(std::move(refused)), ApiException);
        QCOMPARE(ids(), Ids{m_messages[0]});
    }
};

QTEST_GUILESS_MAIN(PinnedMessagesTest)
#include "pinned_messages_test.moc"
