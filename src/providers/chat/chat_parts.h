#pragma once

#include "chat_services.h"
#include "chat_session.h"

class ChatChanges;
class ChatEnds;
class ChatEvents;
class ChatList;
class ChatLoader;
class ChatMemory;
class ChatNotices;
class ChatPreviews;
class ChatProvider;
class ContactActions;
class FileTypes;
class GroupActions;
class MediaUploads;
class MessageActions;
class MessageFetcher;
class MessageLoader;
class MessageStore;
class PinnedChats;
class PresenceTracker;
class PublicProfiles;
class ReactionState;
class ReadMarks;
class Reconnection;
class RefusedChanges;
class TempReconciler;
class TextSender;
class UnsentChanges;
class WarmUp;

// The parts of the conversation state, as they see each other. Whoever calls one includes its header: a change in a
// part then concerns its own callers alone.
struct ChatParts
{
    ChatParts(ChatServices services, ChatProvider &provider);
    ~ChatParts();

    void notify();                          // once per turn of the event loop, however often it is called

    ChatServices services;
    ChatProvider &provider;                 // its signals, and notify()
    ChatSession session;

private:
    struct Owned;
    const std::unique_ptr<Owned> m_owned;

public:
    ChatNotices &notices;
    ChatChanges &changes;                   // of the rows: whoever joins an answer to them asks it
    MessageStore &messages;
    ChatList &list;
    ChatPreviews &previews;
    PinnedChats &pins;
    ReadMarks &reads;
    ChatLoader &chatLoader;
    ChatMemory &memory;
    FileTypes &fileTypes;
    PublicProfiles &profiles;
    MessageFetcher &fetcher;
    MessageLoader &loader;
    WarmUp &warmUp;
    TempReconciler &temps;
    TextSender &sender;
    UnsentChanges &unsent;
    RefusedChanges &refused;
    MessageActions &actions;
    Reconnection &reconnection;
    MediaUploads &uploads;
    PresenceTracker &presence;
    ReactionState &reactions;
    ContactActions &contacts;
    GroupActions &groups;
    ChatEnds &ends;
    ChatEvents &events;
};
