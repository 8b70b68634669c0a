#pragma once

#include "models/chat.h"
#include "providers/chat/messages/message_order.h"

#include <QtQml/qqmlregistration.h>

class Texts;

// What an album loses of which only a part is deleted.
struct AlbumLoss
{
    bool text = false;
    bool reactions = false;

    void add(qint64 partId, const MessageList &album);
    QString label(const Texts &texts) const;        // empty = nothing
};

// For whom a message can be deleted.
struct DeletionChoice
{
    Q_GADGET
    QML_VALUE_TYPE(deletionChoice)
    Q_PROPERTY(bool isMine MEMBER isMine CONSTANT)
    Q_PROPERTY(bool isSingle MEMBER isSingle CONSTANT)
    Q_PROPERTY(bool isForEveryone MEMBER isForEveryone CONSTANT)
    Q_PROPERTY(int photos MEMBER photos CONSTANT)
    Q_PROPERTY(QString loss MEMBER loss CONSTANT)

public:
    bool isMine = false;
    bool isSingle = false;                  // nobody else has it: there is nothing to choose
    bool isForEveryone = false;             // that, too, is offered
    int photos = 1;                         // of its album
    QString loss;                           // what an album loses of which only a part goes; null = nothing

    static DeletionChoice of(const Message &message, const Chat &chat, std::optional<qint64> myUserId, int photos);
};
