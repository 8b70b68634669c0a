#pragma once

#include "providers/chat/sending/send_limiter.h"
#include "screens/chat/list/glide_window.h"

class ChatScreenItem;
class HomeServices;
class MediaFileCache;

// What the screens of open chats share; the program hands it to its QML engine.
class ConversationServices : public QObject
{
    Q_OBJECT

public:
    ConversationServices(HomeServices &home, MediaFileCache &media, MediaDimsCache &dims)
        : home(home), media(media), dims(dims)
    {
    }

    HomeServices &home;
    MediaFileCache &media;
    MediaDimsCache &dims;
    GlideWindow glideWindow{dims};
    SendLimiter sendLimiter;
    QList<const ChatScreenItem *> screens;      // that are open, the newest last
};
