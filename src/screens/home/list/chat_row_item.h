/*
 * Defines the common base of chat rows, which the list drives from C++ and QML draws. The list
 * assigns the chat's id, its look and the flags, and moves the item from place to place. An item
 * may serve one chat after another, so what it shows must follow the signals and not be read once.
 */
#pragma once

#include "shown_chat.h"

#include <QQuickItem>

// What the rows of chats have in common, whatever their form.
class ChatRowItem : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ShownChat *chat READ chat CONSTANT)
    Q_PROPERTY(bool isSelected READ isSelected WRITE setSelected NOTIFY selectedChanged)
    Q_PROPERTY(bool isCurrent READ isCurrent WRITE setCurrent NOTIFY currentChanged)    // where the keyboard is
    Q_PROPERTY(bool isLast READ isLast WRITE setLast NOTIFY lastChanged)
    Q_PROPERTY(bool isRising READ isRising WRITE setRising NOTIFY risingChanged)        // past other rows, to its new place
    Q_PROPERTY(qint64 chatId READ chatId WRITE setChatId NOTIFY chatIdChanged)

public:
    using QQuickItem::QQuickItem;

    // Points to a member, so it stays the same while the row changes chats, and dies with the row.
    ShownChat *chat() { return &m_chat; }
    bool isSelected() const { return m_isSelected; }
    void setSelected(bool isSelected);
    bool isCurrent() const { return m_isCurrent; }
    void setCurrent(bool isCurrent);
    bool isLast() const { return m_isLast; }
    void setLast(bool isLast);
    bool isRising() const { return m_isRising; }
    void setRising(bool isRising);
    qint64 chatId() const { return m_chatId; }
    void setChatId(qint64 chatId);

signals:
    void selectedChanged();
    void currentChanged();
    void lastChanged();
    void risingChanged();
    void chatIdChanged();

private:
    ShownChat m_chat;
    bool m_isSelected = false;
    bool m_isCurrent = false;
    bool m_isLast = false;
    bool m_isRising = false;
    // Stays 0 until the list assigns a chat.
    qint64 m_chatId = 0;
};
