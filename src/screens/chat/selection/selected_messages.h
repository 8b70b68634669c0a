#pragma once

#include "providers/chat/messages/message_order.h"
#include "screens/chat/menu/deletion_choice.h"

#include <QObject>

class ConversationList;
class ConversationMessages;
class SessionProviders;
class Texts;

// What can be done with all the messages that the user has marked, also when the list shows another part of the chat.
class SelectedMessages : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")
    Q_PROPERTY(bool isActive READ isActive NOTIFY changed)          // messages are being marked
    Q_PROPERTY(int count READ count NOTIFY changed)

public:
    SelectedMessages(SessionProviders &providers, const Texts &texts, ConversationList &list, ConversationMessages &messages);

    bool isActive() const;
    int count() const;
    MessageList all() const;                                // oldest first

    Q_INVOKABLE void end();
    Q_INVOKABLE QString takeText();                         // for the clipboard; nothing is marked any more
    Q_INVOKABLE void forward();                             // they stay marked until they are there
    Q_INVOKABLE DeletionChoice deletion() const;
    Q_INVOKABLE DeletionChoice deletionOfAlbums();          // all of those of which a part is marked
    Q_INVOKABLE void remove(bool forEveryone);

signals:
    void changed();

private:
    void follow();
    QString lossOfAlbums() const;

    SessionProviders &m_providers;
    const Texts &m_texts;
    ConversationList &m_list;
    ConversationMessages &m_messages;
    QHash<qint64, MessagePtr> m_all;
};

// A line for each: "[Today 09:05] Anna: See you there 📷".
QString messagesAsText(const MessageList &messages, const Texts &texts);
