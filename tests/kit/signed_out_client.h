#pragma once

#include "database/database_service.h"
#include "database/media_dims_cache.h"
#include "kit/test_client.h"
#include "providers/account/auth_provider.h"
#include "services/chat/chat_service.h"
#include "services/chat/contact_events.h"
#include "services/transport/web_socket_service.h"

// A client up to its authentication state.
struct SignedOutClient : TestClient
{
    explicit SignedOutClient(const QString &origin) : TestClient(origin)
    {
        pushService.resolve();
        database.init(accounts.scope());
        QObject::connect(&auth, &AuthProvider::pushesWanted, &auth, [this] { calls << "register"; });
    }

    bool hasToken() { return !resultOf(api.token()).isEmpty(); }

    DatabaseService database{home.path()};
    MediaDimsCache mediaDims{preferences};
    WebSocketService socket{api};
    ChatService chats{api, socket};
    ContactEvents contacts;
    QStringList calls;                      // of the neighbours
    Deferred<> pushService;                 // it has answered
    AuthProvider auth{{api, device, accounts, preferences, database, mediaDims, chats, socket, contacts,
                       {.unregisterPushToken = [this](QString) { calls << "unregister"; return pushService.task(); },
                        .slotIsFree = done, .forgetLostPin = done}}};

private:
    static QCoro::Task<> done() { co_return; }
};
