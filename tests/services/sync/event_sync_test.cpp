#include "services/transport/web_socket_service.h"
#include "synced_client.h"

// One device with its socket.
struct LiveClient : SyncedClient
{
    // Following and probing are set up before connect(), so that the first subscription is noticed
    // too.
    LiveClient(standin::Service &service, standin::Id user, standin::Id chat) : SyncedClient(service, user)
    {
        sync.follow(socket);
        QObject::connect(&socket, &WebSocketService::resubscribed, &socket, [this] { sync.catchUp.probe(api); });
        socket.subscribeToChat(chat);
        socket.connect();
    }

    QStringList texts(qint64 chat)
    {
        resultOf(sync.applier.tick());
        QStringList texts;
        for (const Message &message : resultOf(database.getMessages(chat, 50)))
            texts << message.text;
        return texts;
    }

    // Belongs to the derived struct and so is destroyed before the api and sync it works with.
    WebSocketService socket{api};
};

class EventSyncTest : public QObject
{
    Q_OBJECT
private slots:
    void devicesComeToTheSameMessages()
    {
        standin::Service service;
        service.start();
        const auto anna = service.addUser("Anna"), boris = service.addUser("Boris");
        const auto chat = service.personalChat(anna, boris);
        service.write(boris, chat, "long ago");
        LiveClient desk(service, anna, chat), laptop(service, anna, chat), other(service, boris, chat);
        const auto all = {&desk, &laptop, &other};
        for (LiveClient *client : all)
            QTRY_VERIFY(client->sync.sessions.isConnected() && client->cursor() > 0);
        QTRY_COMPARE(service.socketCount(), 3);

        const auto say = [chat](LiveClient &client, const QString &text) {
            resultOf(client.sync.outbox.enqueueSendMessage(chat, {.text = text}));
            resultOf(client.sync.worker.tick());
        };
        say(desk, "one");
        say(other, "two");
        // "long ago" isn't expected: what was written before a client's first start doesn't come
        // through the events.
        for (LiveClient *client : all)
            QTRY_COMPARE(client->texts(chat), (QStringList{"one", "two"}));

        // The laptop is away; when it is back, live events come before it has caught up.
        service.refuseSockets();
        service.cutSockets(anna);
        QTRY_VERIFY(!laptop.socket.isConnected());
        const qint64 first = resultOf(desk.database.getMessages(chat, 50)).first().id;
        resultOf(other.sync.outbox.enqueueSendMessage(chat, {.text = "three"}));
        resultOf(other.sync.worker.tick());
        service.call(anna, "DELETE", QString("/messages/%1?for_all=1").arg(first));
        // With the answers held, desk and laptop are back on their sockets but don't know yet what
        // they missed.
        auto &late = service.on("GET", "/v2/sync").hold();
        service.refuseSockets(false);
        desk.socket.forceReconnect();
        laptop.socket.forceReconnect();
        QTRY_COMPARE(late.waiting(), 2);
        // Reaches the laptop live while "three" and the deletion of "one" are still missing there.
        // The cursor mustn't jump over that gap.
        say(other, "four");
        QTRY_COMPARE(laptop.texts(chat).last(), "four");
        // The rule goes first, so that further requests aren't held as well; then the waiting ones
        // are let go.
        late.remove();
        late.release();
        for (LiveClient *client : all)
            QTRY_COMPARE(client->texts(chat), (QStringList{"two", "three", "four"}));
        QTRY_COMPARE(laptop.cursor(), other.cursor());
    }
};

QTEST_GUILESS_MAIN(EventSyncTest)
#include "event_sync_test.moc"
