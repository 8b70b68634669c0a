#pragma once

#include "kit/scripted_machine.h"
#include "kit/strict_service.h"
#include "kit/test_media.h"
#include "kit/waiting.h"
#include "platform/preferences.h"
#include "providers/chat/chat_engine.h"
#include "service/service.h"
#include "services/account/account_registry.h"

// One installation of the program with somebody signed in, up to the state that screens read. A process may hold
// several: clients of one account, or of different ones.
//
//   TestAccount anna(service, annaId);                  // offline still: seed what is stored, set the rules
//   anna.open();                                        // signed in, the socket joined, the chats loaded
//   anna.chats().sender().sendMessage(chat, "привет", {});
//   anna.close();                                       // the program ends; open() starts it again on the same home
class TestAccount
{
public:
    // Without a user nobody is signed in yet.
    explicit TestAccount(standin::Service &service, standin::Id user = 0);
    ~TestAccount() { close(); }

    void open();                                            // waits until the list has come and all channels are joined
    // The same without waiting for the service; a test with a time of its own waits in its own way.
    void show() { show([](QCoro::Task<> task) { resultOf(std::move(task)); }); }
    template<typename Wait>
    void show(Wait waitFor)
    {
        if (!engine)
            build();
        waitFor(engine->start());
        waitFor(engine->open(user));
    }
    void close() { engine.reset(); }
    bool isOnline() const;                                  // and hears of all that happens in its chats

    ChatProvider &chats() { return engine->chats; }
    QStringList texts(standin::Id chat);                    // as the chat shows them, oldest first
    bool areSent(standin::Id chat, int count);              // waits until that many messages are there and none is on its way

    const standin::Id user;
    ScriptedMachine machine;
    QTemporaryDir &home = machine.home;
    MemorySecureStore &secrets = machine.secrets;
    ScriptedAddressBook &addressBook = machine.addressBook;
    Folders folders{home.path(), home.filePath("documents"), home.filePath("cache"), home.filePath("temporary"),
                    home.filePath("downloads")};
    Preferences preferences{home.filePath("preferences.json")};
    AccountRegistry accounts{preferences};
    ScriptedMediaCache mediaCache;
    ScriptedMediaTools mediaTools;
    std::unique_ptr<ChatEngine> engine;

private:
    void build()
    {
        engine = std::make_unique<ChatEngine>(ChatEngine::Ports{secrets, preferences, accounts, addressBook, mediaCache,
                                                                mediaTools, folders});
    }

    standin::Service &m_service;
};
