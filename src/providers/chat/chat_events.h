#pragma once

#include "services/transport/web_socket_service.h"

struct ChatRooms;

// Folds what others do into the chats: messages, read marks, members, contacts, requests.
class ChatEvents
{
public:
    explicit ChatEvents(ChatRooms &rooms);

    void install();                             // the socket's hooks, each replacing the one before
};
