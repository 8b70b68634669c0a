#include "chat_parts.h"

#include "chat_ends.h"
#include "chat_events.h"
#include "chat_notices.h"
#include "chat_provider.h"
#include "list/chat_changes.h"
#include "list/chat_list.h"
#include "list/chat_loader.h"
#include "list/chat_previews.h"
#include "list/pinned_chats.h"
#include "list/read_marks.h"
#include "messages/chat_memory.h"
#include "messages/file_types.h"
#include "messages/message_fetcher.h"
#include "messages/message_loader.h"
#include "messages/message_store.h"
#include "messages/reaction_state.h"
#include "messages/warm_up.h"
#include "people/contact_actions.h"
#include "people/group_actions.h"
#include "people/presence_tracker.h"
#include "people/public_profiles.h"
#include "sending/message_actions.h"
#include "sending/reconnection.h"
#include "sending/refused_changes.h"
#include "sending/temp_reconciler.h"
#include "sending/text_sender.h"
#include "sending/unsent_changes.h"
#include "uploads/media_uploads.h"

// While these are built, none may reach for another.
struct ChatParts::Owned
{
    explicit Owned(ChatParts &parts)
        : messages(parts), list(parts), previews(parts), pins(parts), reads(parts), chatLoader(parts), memory(parts),
          fileTypes(parts), profiles(parts), fetcher(parts), loader(parts), warmUp(parts), temps(parts), sender(parts),
          unsent(parts), refused(parts), actions(parts), reconnection(parts), uploads(parts),
          presence(parts), reactions(parts), contacts(parts), groups(parts), ends(parts), events(parts)
    {
    }

    ChatNotices notices;
    ChatChanges changes;
    MessageStore messages;
    ChatList list;
    ChatPreviews previews;
    PinnedChats pins;
    ReadMarks reads;
    ChatLoader chatLoader;
    ChatMemory memory;
    FileTypes fileTypes;
    PublicProfiles profiles;
    MessageFetcher fetcher;
    MessageLoader loader;
    WarmUp warmUp;
    TempReconciler temps;
    TextSender sender;
    UnsentChanges unsent;
    RefusedChanges refused;
    MessageActions actions;
    Reconnection reconnection;
    MediaUploads uploads;
    PresenceTracker presence;
    ReactionState reactions;
    ContactActions contacts;
    GroupActions groups;
    ChatEnds ends;
    ChatEvents events;
};

ChatParts::ChatParts(ChatServices services, ChatProvider &provider)
    : services(std::move(services)), provider(provider), m_owned(std::make_unique<Owned>(*this)),
      notices(m_owned->notices), changes(m_owned->changes), messages(m_owned->messages), list(m_owned->list), previews(m_owned->previews),
      pins(m_owned->pins), reads(m_owned->reads), chatLoader(m_owned->chatLoader), memory(m_owned->memory),
      fileTypes(m_owned->fileTypes), profiles(m_owned->profiles), fetcher(m_owned->fetcher), loader(m_owned->loader),
      warmUp(m_owned->warmUp), temps(m_owned->temps), sender(m_owned->sender), unsent(m_owned->unsent),
      refused(m_owned->refused), actions(m_owned->actions),
      reconnection(m_owned->reconnection), uploads(m_owned->uploads), presence(m_owned->presence),
      reactions(m_owned->reactions), contacts(m_owned->contacts), groups(m_owned->groups), ends(m_owned->ends),
      events(m_owned->events)
{
}

ChatParts::~ChatParts() = default;

void ChatParts::notify()
{
    provider.notify();
}
