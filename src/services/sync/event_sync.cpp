#include "event_sync.h"

#include "services/transport/web_socket_service.h"
#include "utils/background.h"

EventSync::EventSync(DatabaseService &database, ApiService &api, DeviceIdentity &device, const ReactionGuard &reactions,
                     EventApplier::Acknowledge acknowledge)
    : stack(database, device),
      cursor(stack, capabilities),
      applier(stack, database, reactions, std::move(acknowledge)),
      outbox(stack),
      untaken(api),
      worker(stack, capabilities, api, device, untaken),
      catchUp(stack, capabilities, cursor),
      sessions(stack, capabilities, cursor, catchUp, api, device),
      writer(stack, cursor, device),
      echoProbe(capabilities, api, device),
      outboxProbe(stack, capabilities, outbox, worker),
      messagesProbe(stack)
{
    stack.onReady = [this] {
        applier.start();
        worker.start();
    };
}

void EventSync::follow(WebSocketService &socket)
{
    socket.onFrame = [this](const QString &event, const QJsonValue &data, const QString &channel) {
        writer.tryRecord(event, data, channel);
    };
    QObject::connect(&socket, &WebSocketService::established, &socket, [this](const QString &socketId) {
        cursor.connectionOpened();
        inBackground(sessions.connect(socketId));
    });
    QObject::connect(&socket, &WebSocketService::closed, &socket, [this] { sessions.disconnect(); });
    QObject::connect(&socket, &WebSocketService::resubscribed, &socket, [this] { cursor.channelsJoined(); });
}
