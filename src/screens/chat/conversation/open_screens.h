#pragma once

#include "providers/chat/sending/send_limiter.h"
#include "screens/chat/list/glide_window.h"

class ChatScreenItem;

// What the screens of open chats share.
class OpenScreens : public QObject
{
    Q_OBJECT

public:
    explicit OpenScreens(MediaDimsCache &dims) : glideWindow(dims) {}

    GlideWindow glideWindow;
    SendLimiter sendLimiter;
    QList<const ChatScreenItem *> all;          // the newest last
};
