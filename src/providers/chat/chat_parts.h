#pragma once

#include "chat_services.h"
#include "chat_session.h"

class ChatEvents;
class ChatList;
class ChatMemory;
class ChatProvider;
class ContactActions;
class GroupActions;
class MediaUploads;
class MessageActions;
class MessageFetcher;
class MessageLoader;
class MessageStore;
class PresenceTracker;
class ReactionState;
class RefusedChanges;
class TempReconciler;
class TextSender;
class WithdrawnSends;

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
    MessageStore &messages;
    ChatList &list;
    ChatMemory &memory;
    MessageFetcher &fetcher;
    MessageLoader &loader;
    TempReconciler &temps;
    TextSender &sender;
    WithdrawnSends &withdrawn;
    RefusedChanges &refused;
    MessageActions &actions;
    MediaUploads &uploads;
    PresenceTracker &presence;
    ReactionState &reactions;
    ContactActions &contacts;
    GroupActions &groups;
    ChatEvents &events;
};
