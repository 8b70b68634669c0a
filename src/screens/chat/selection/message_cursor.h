#pragma once

#include <QQuickItem>

class ConversationList;
class ConversationMessages;

// The message at which the keyboard is, for what is done with messages without a mouse.
class MessageCursor : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")
    Q_PROPERTY(QQuickItem *bubble READ bubble NOTIFY moved)            // null while it is nowhere

public:
    MessageCursor(ConversationList &list, ConversationMessages &messages);

    QQuickItem *bubble() const { return m_bubble; }
    Q_INVOKABLE void enter();                               // at the newest message that can be seen
    Q_INVOKABLE void leave();
    Q_INVOKABLE void step(bool isUp);
    Q_INVOKABLE void act();                                 // marks it while messages are marked, else opens its menu

signals:
    void moved();

private:
    void follow();                                          // the list has changed
    QQuickItem *bubbleOf(qint64 messageId) const;           // null where none can be seen
    void moveTo(qint64 messageId);

    ConversationList &m_list;
    ConversationMessages &m_messages;
    qint64 m_messageId = 0;
    QPointer<QQuickItem> m_bubble;
};
