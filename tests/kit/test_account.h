#pragma once

#include "config/api_config.h"
#include "kit/scripted_machine.h"
#include "kit/strict_service.h"
#include "kit/test_media.h"
#include "kit/waiting.h"
#include "providers/chat/chat_engine.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/sending/text_sender.h"
#include "service/service.h"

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
    explicit TestAccount(standin::Service &service, standin::Id user = 0) : user(user), m_service(service)
    {
        folders.prepare();
        machine.machine.folders = folders;
        QProcessEnvironment environment;
        environment.insert("KOLTA_SERVICE", service.origin());
        ApiConfig::setCurrent(ApiConfig::fromEnvironment(environment));
        build();
        if (user)
            resultOf(engine->api.setToken(service.issueToken(user)));
    }
    ~TestAccount() { close(); }

    // Waits until the list has come and the socket has joined its channels.
    void open()
    {
        show();
        waitUntil([this] { return isOnline() && !chats().list().isLoadingChats() && chats().list().selfChat(); });
    }

    // The same without waiting for the service.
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

    bool isOnline() const                                   // and hears of all that happens in its chats
    {
        const QStringList joined = m_service.channels(user);
        const QSet<QString> channels(joined.begin(), joined.end());
        const auto hears = [&](const ChatPtr &chat) { return channels.contains(QString("private-chat.%1").arg(chat->id)); };
        const QList<ChatPtr> chats = engine->chats.list().chats();
        return channels.contains(QString("private-user.%1").arg(user)) && std::all_of(chats.begin(), chats.end(), hears);
    }

    ChatProvider &chats() { return engine->chats; }
    QStringList texts(standin::Id chat)                     // as the chat shows them, oldest first
    {
        QStringList texts;
        for (const MessagePtr &message : chats().messages().getMessages(chat))
            texts.append(message->text);
        return texts;
    }

    const standin::Id user;
    ScriptedMachine machine;
    QTemporaryDir &home = machine.home;
    MemorySecureStore &secrets = machine.secrets;
    ScriptedAddressBook &addressBook = machine.addressBook;
    Folders folders{home.path(), home.filePath("documents"), home.filePath("cache"), home.filePath("temporary")};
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
