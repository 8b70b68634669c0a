#pragma once

#include "database/database_service.h"
#include "kit/test_client.h"
#include "service/service.h"
#include "services/sync/event_sync.h"

// An installation whose account keeps its events and its outbox.
struct SyncedClient : TestClient
{
    SyncedClient(standin::Service &service, standin::Id user)
        : TestClient(service.origin(), service.issueToken(user)), user(user)
    {
        database.init(accounts.scope());
        sync.stack.onReady = {};                        // the tests make each step themselves
        resultOf(sync.stack.init());
        resultOf(sync.capabilities.probe(api));
    }

    // Another slot of the same installation
    void switchTo(int slot)
    {
        accounts.setActive(slot);
        database.activate(accounts.scope());
        resultOf(sync.stack.rebind());
    }

    qint64 cursor() { return resultOf(sync.stack.deviceState().getLastEventId()); }
    QList<DbChatEvent> pendingEvents() { return resultOf(sync.stack.chatEvents().getPending()); }

    standin::Id user;
    DatabaseService database{home.path()};
    ReactionGuard reactions;
    QList<qint64> acknowledged;                         // chats, in their order
    EventSync sync{database, api, device, reactions, [this](qint64 chatId) { return acknowledge(chatId); }};

private:
    QCoro::Task<> acknowledge(qint64 chatId)
    {
        acknowledged << chatId;
        co_return;
    }
};
