#pragma once

#include "event_applier.h"
#include "event_cursor.h"
#include "outbox_service.h"
#include "outbox_worker.h"
#include "untaken_texts.h"
#include "v2_capabilities.h"
#include "v2_echo_probe.h"
#include "v2_messages_probe.h"
#include "v2_outbox_probe.h"
#include "v2_sessions_service.h"
#include "v2_stack.h"
#include "v2_sync_service.h"
#include "v2_ws_event_writer.h"

class WebSocketService;

// The parts of event sync, put together in their order. stack.init() starts them.
class EventSync
{
public:
    EventSync(DatabaseService &database, ApiService &api, DeviceIdentity &device, const ReactionGuard &reactions,
              EventApplier::Acknowledge acknowledge);

    void follow(WebSocketService &socket);              // its frames and its connections, from now on

    V2Stack stack;
    V2Capabilities capabilities;
    EventCursor cursor;
    EventApplier applier;
    OutboxService outbox;
    UntakenTexts untaken;
    OutboxWorker worker;
    V2SyncService catchUp;
    V2SessionsService sessions;
    V2WsEventWriter writer;
    V2EchoProbe echoProbe;
    V2OutboxProbe outboxProbe;
    V2MessagesProbe messagesProbe;
};
