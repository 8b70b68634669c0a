#pragma once

#include "platform/folders.h"

class AccountRegistry;
class ApiService;
class ChatDebugLog;
class ChatService;
class ContactEvents;
class ContactService;
class DatabaseService;
class EventApplier;
class GroupService;
class MediaFileCache;
class MediaTools;
class NicknameProvider;
class OutboxService;
class OutboxWorker;
class Preferences;
class ReactionGuard;
class UntakenTexts;
class V2Capabilities;
class V2Stack;
class V2SyncService;
class WebSocketService;

// What the conversation state works with.
struct ChatServices
{
    ApiService &api;
    ChatService &chats;
    GroupService &groups;
    WebSocketService &socket;
    DatabaseService &database;
    V2Stack &stack;
    V2Capabilities &capabilities;
    OutboxService &outbox;
    OutboxWorker &worker;
    UntakenTexts &untaken;
    EventApplier &applier;
    V2SyncService &sync;
    ReactionGuard &reactionGuard;
    ContactService &contacts;
    ContactEvents &contactEvents;
    NicknameProvider &nicknames;
    ChatDebugLog &debugLog;
    Preferences &preferences;
    AccountRegistry &accounts;
    MediaFileCache &mediaCache;
    MediaTools &mediaTools;
    Folders folders;
};
