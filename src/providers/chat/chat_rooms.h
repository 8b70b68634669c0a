#pragma once

#include "chat_events.h"
#include "chat_list.h"
#include "chat_memory.h"
#include "chat_services.h"
#include "chat_session.h"
#include "media_uploads.h"
#include "message_actions.h"
#include "message_loader.h"
#include "message_store.h"
#include "people_actions.h"
#include "presence_tracker.h"
#include "reaction_state.h"
#include "temp_reconciler.h"
#include "text_sender.h"
#include "withdrawn_sends.h"

class ChatProvider;

// The parts of the conversation state, as they see each other.
struct ChatRooms
{
    ChatRooms(ChatServices services, ChatProvider &provider) : services(std::move(services)), provider(provider) {}

    ChatServices services;
    ChatProvider &provider;                 // its signals, and notify()
    ChatSession session;

    MessageStore messages{*this};
    ChatList list{*this};
    ChatMemory memory{*this};
    MessageLoader loader{*this};
    TempReconciler temps{*this};
    TextSender sender{*this};
    WithdrawnSends withdrawn{*this};
    MessageActions actions{*this};
    MediaUploads uploads{*this};
    PresenceTracker presence{*this};
    ReactionState reactions{*this};
    PeopleActions people{*this};
    ChatEvents events{*this};

    void notify();                          // once per turn of the event loop, however often it is called
};
