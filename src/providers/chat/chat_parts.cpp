#include "chat_parts.h"

#include "chat_events.h"
#include "chat_provider.h"
#include "list/chat_list.h"
#include "messages/chat_memory.h"
#include "messages/message_fetcher.h"
#include "messages/message_loader.h"
#include "messages/message_store.h"
#include "messages/reaction_state.h"
#include "people/contact_actions.h"
#include "people/group_actions.h"
#include "people/presence_tracker.h"
#include "sending/message_actions.h"
#include "sending/refused_changes.h"
#include "sending/temp_reconciler.h"
#include "sending/text_sender.h"
#include "sending/withdrawn_sends.h"
#include "uploads/media_uploads.h"

// While these are built, none may reach for another.
struct ChatParts::Owned
{
    explicit Owned(ChatParts &parts)
        : messages(parts), list(parts), memory(parts), fetcher(parts), loader(parts), temps(parts), sender(parts),
          withdrawn(parts), refused(parts), actions(parts), uploads(parts), presence(parts), reactions(parts),
          contacts(parts), groups(parts), events(parts)
    {
    }

    MessageStore messages;
    ChatList list;
    ChatMemory memory;
    MessageFetcher fetcher;
    MessageLoader loader;
    TempReconciler temps;
    TextSender sender;
    WithdrawnSends withdrawn;
    RefusedChanges refused;
    MessageActions actions;
    MediaUploads uploads;
    PresenceTracker presence;
    ReactionState reactions;
    ContactActions contacts;
    GroupActions groups;
    ChatEvents events;
};

ChatParts::ChatParts(ChatServices services, ChatProvider &provider)
    : services(std::move(services)), provider(provider), m_owned(std::make_unique<Owned>(*this)),
      messages(m_owned->messages), list(m_owned->list), memory(m_owned->memory), fetcher(m_owned->fetcher),
      loader(m_owned->loader), temps(m_owned->temps), sender(m_owned->sender), withdrawn(m_owned->withdrawn),
      refused(m_owned->refused), actions(m_owned->actions), uploads(m_owned->uploads), presence(m_owned->presence),
      reactions(m_owned->reactions), contacts(m_owned->contacts), groups(m_owned->groups), events(m_owned->events)
{
}

ChatParts::~ChatParts() = default;

void ChatParts::notify()
{
    provider.notify();
}
