#pragma once

#include "profile_updates.h"

class ChatProvider;

// The copies of people's profiles that the conversation state holds: members of chats, and authors of messages.
ProfileUpdates::Copies personCopies(ChatProvider &chats);
