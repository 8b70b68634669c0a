#pragma once

#include "services/chat/user_patch.h"

#include <functional>

class ContactEvents;
class DatabaseService;
struct SocketEvent;

// Brings a person's changed profile to every copy of it: members of chats, authors of messages, contacts and the
// user's own record.
class ProfileUpdates
{
public:
    struct Copies                           // those of the conversation state; the first two answer whether any changed
    {
        std::function<bool(const UserPatches &)> patchMembers;      // of the chats, which are also stored
        std::function<bool(const UserPatches &)> patchAuthors;      // of the messages in memory
        std::function<void()> notify;
        std::function<void(qint64 userId, const std::optional<EmojiStatus> &)> noteEmojiStatus;
    };

    ProfileUpdates(DatabaseService &database, ContactEvents &events, Copies copies);

    void handleUserUpdated(const SocketEvent &event);
    void handleEmojiStatus(const SocketEvent &event);
    void applyUserPatch(const UserPatch &patch) { applyUserPatches({{patch.userId, patch}}); }
    void applyUserPatches(const UserPatches &patches);      // looks through all copies once, however many people changed

private:
    DatabaseService &m_database;
    ContactEvents &m_events;
    Copies m_copies;
};
