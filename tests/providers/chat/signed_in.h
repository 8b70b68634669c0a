#pragma once

#include "database/database_service.h"
#include "kit/test_account.h"
#include "providers/chat/messages/message_order.h"

// An account whose conversation state works on what is stored and asks the service only when it is told to.
struct SignedIn : TestAccount
{
    SignedIn(standin::Service &service, standin::Id user) : TestAccount(service, user)
    {
        resultOf(engine->start());
        chats().setCurrentUser(user);
    }

    MessageStore &store() { return chats().messages(); }
    QList<Message> stored(qint64 chat) { return resultOf(engine->database.getMessages(chat, 1000)); }
    Message storedMessage(qint64 chat, qint64 id)           // 0 as its id: not stored
    {
        for (const Message &message : stored(chat)) {
            if (message.id == id)
                return message;
        }
        return {};
    }
    bool isStored(qint64 chat, qint64 id) { return storedMessage(chat, id).id == id; }
};

// Anna's client and her chat with Boris, new ones for each test.
struct AnnaAndBoris
{
    standin::Service service;
    standin::Id anna = 0, boris = 0, chat = 0;
    std::unique_ptr<SignedIn> client;

    void begin()
    {
        if (service.origin().isEmpty())
            service.start();
        anna = service.addUser("Anna");
        boris = service.addUser("Boris");
        chat = service.personalChat(anna, boris);
        client = std::make_unique<SignedIn>(service, anna);
        service.forgetRequests();
    }
};

inline Message messageOf(qint64 id, qint64 chat, qint64 user, const QDateTime &time = Clock::current().now())
{
    Message message;
    message.id = id;
    message.chatId = chat;
    message.userId = user;
    message.text = QString::number(id);
    message.createdAt = time;
    return message;
}

inline QList<qint64> idsOf(const MessageList &messages)
{
    QList<qint64> ids;
    for (const MessagePtr &message : messages)
        ids.append(message->id);
    return ids;
}

inline QList<qint64> idsOf(const QList<Message> &messages)
{
    return idsOf(shared(messages));
}
