#pragma once

#include "models/custom_emoji.h"

#include <functional>

class ContactEvents;
class DatabaseService;
struct SocketEvent;
struct UserPatch;

// Brings a person's changed profile to every copy of it: members of chats, authors of messages, contacts and the
// user's own record.
class ProfileUpdates
{
public:
    struct Copies                           // those of the conversation state; the first two answer whether any changed
    {
        std::function<bool(const UserPatch &)> patchMembers;        // of the chats, which are also stored
        std::function<bool(const UserPatch &)> patchAuthors;        // of the messages in memory
        std::function<void()> notify;
        std::function<void(qint64 userId, const std::optional<EmojiStatus> &)> noteEmojiStatus;
    };

    ProfileUpdates(DatabaseService &database, ContactEvents &events, Copies copies);

    void handleUserUpdated(const SocketEvent &event);
    void handleEmojiStatus(const SocketEvent &event);
    void applyUserPatch(const UserPatch &patch);

private:
    DatabaseService &m_database;
    ContactEvents &m_events;
    Copies m_copies;
};
