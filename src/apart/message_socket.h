#pragma once

#include <cstddef>
#include <optional>

// A socket between two processes keeps messages whole. With each may go one open handle.
bool sendMessage(int socket, const void *message, std::size_t size, int handle = -1, int flags = 0);
bool receiveMessage(int socket, void *message, std::size_t size, int &handle);         // waits; false at the end, and for another size

template<typename Message>
bool sendMessage(int socket, const Message &message, int handle = -1, int flags = 0)
{
    return sendMessage(socket, &message, sizeof message, handle, flags);
}

template<typename Message>
bool receiveMessage(int socket, Message &message, int &handle)
{
    return receiveMessage(socket, &message, sizeof message, handle);
}
