#pragma once

#include "repositories/chat_clears_repository.h"
#include "repositories/chat_events_repository.h"
#include "repositories/chats_repository.h"
#include "repositories/device_state_repository.h"
#include "repositories/messages_repository.h"
#include "repositories/outbox_repository.h"
#include "utils/turns.h"

class DatabaseService;
class DeviceIdentity;

// The stores of event sync, bound to the active account's database. After an account switch all of them are new
// ones: take them afresh after every wait.
class V2Stack
{
public:
    V2Stack(DatabaseService &database, DeviceIdentity &device);
    ~V2Stack();

    QCoro::Task<> init();                   // once at the start, after the database service
    QCoro::Task<> rebind();                 // after another account's database became the active one
    QCoro::Task<> registerDevice();         // also needed when the active one has begun anew
    bool isReady() const { return m_isReady; }
    std::function<void()> onReady;          // starts the applier and the outbox worker

    // Before init() these throw std::logic_error.
    ChatEventsRepository &chatEvents() const;
    OutboxRepository &outbox() const { return stores().outbox; }
    ChatClearsRepository &chatClears() const { return stores().chatClears; }
    DeviceStateRepository &deviceState() const { return stores().deviceState; }
    MessagesRepository &messages() const { return stores().messages; }
    ChatsRepository &chats() const { return stores().chats; }

    AccountDatabase &database() const;      // the active account's
    // Ends when another account becomes the active one and when the account's data is wiped: for whatever waits.
    Turn account() const;

private:
    struct Stores
    {
        explicit Stores(AccountDatabase &database)
            : chatEvents(database), outbox(database), chatClears(database), messages(database), chats(database),
              deviceState(database) {}

        ChatEventsRepository chatEvents;
        OutboxRepository outbox;
        ChatClearsRepository chatClears;
        MessagesRepository messages;
        ChatsRepository chats;
        DeviceStateRepository deviceState;
    };

    QCoro::Task<> bind();
    Stores &stores() const;

    DatabaseService &m_database;
    DeviceIdentity &m_device;
    std::unique_ptr<Stores> m_stores;
    Turns m_bindings;
    bool m_isReady = false;
};
