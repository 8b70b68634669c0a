/*
 * Brings a chat engine up against a service that the test owns and tells what state it has
 * reached. The constructor aims the process-wide API configuration at that service before it
 * builds the engine, and stores a token only where a user is given. open() starts the engine
 * through show() and then waits until isOnline() holds and the chats are loaded.
 */
#include "test_account.h"

#include "config/api_config.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_store.h"
#include "services/transport/api_service.h"

TestAccount::TestAccount(standin::Service &service, standin::Id user) : user(user), m_service(service)
{
    folders.prepare();
    machine.machine.folders = folders;
    QProcessEnvironment environment;
    for (const char *host : {"KOLTA_SERVICE", "KOLTA_STATIC_MAP_URL", "KOLTA_GEOCODER_URL"})
        environment.insert(host, service.origin());
    ApiConfig::setCurrent(ApiConfig::fromEnvironment(environment));
    build();
    if (user)
        resultOf(engine->api.setToken(service.issueToken(user)));
}

void TestAccount::open()
{
    show();
    waitUntil([this] { return isOnline() && !chats().list().isLoadingChats() && chats().list().selfChat(); });
}

bool TestAccount::isOnline() const
{
    const QStringList joined = m_service.channels(user);
    const QSet<QString> channels(joined.begin(), joined.end());
    const auto hears = [&](const ChatPtr &chat) { return channels.contains(QString("private-chat.%1").arg(chat->id)); };
    const QList<ChatPtr> chats = engine->chats.list().chats();
    // Channels are compared by name: a chat with id 7 counts as heard once "private-chat.7" is
    // joined. Without chats the user's own channel is enough.
    return channels.contains(QString("private-user.%1").arg(user)) && std::all_of(chats.begin(), chats.end(), hears);
}

QStringList TestAccount::texts(standin::Id chat)
{
    QStringList texts;
    for (const MessagePtr &message : chats().messages().getMessages(chat))
        texts.append(message->text);
    return texts;
}

bool TestAccount::areSent(standin::Id chat, int count)
{
    return waitUntil([&] {
        const MessageList all = chats().messages().getMessages(chat);
        // Temporary messages count in the size, too, so the number alone could be right too early.
        return all.size() == count && std::none_of(all.begin(), all.end(), [](const MessagePtr &message) { return message->isTemporary(); });
    });
}
