/*
 * Gives the QML items for chat rows their shared properties: the look, the selection, the place at
 * the end and the chat's id. Each property has its own change signal, so a form of row can react
 * to just what it draws. The fields are private, and derived classes go through the getters and
 * setters.
 */
#pragma once

#include "chat_row_look.h"

#include <QQuickItem>

// What the rows of chats have in common, whatever their form.
class ChatRowItem : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ChatRowLook look READ look WRITE setLook NOTIFY lookChanged)
    Q_PROPERTY(bool isSelected READ isSelected WRITE setSelected NOTIFY selectedChanged)
    Q_PROPERTY(bool isLast READ isLast WRITE setLast NOTIFY lastChanged)
    Q_PROPERTY(qint64 chatId READ chatId WRITE setChatId NOTIFY chatIdChanged)

public:
    using QQuickItem::QQuickItem;

    const ChatRowLook &look() const { return m_look; }
    void setLook(const ChatRowLook &look);
    bool isSelected() const { return m_isSelected; }
    void setSelected(bool isSelected);
    bool isLast() const { return m_isLast; }
    void setLast(bool isLast);
    qint64 chatId() const { return m_chatId; }
    void setChatId(qint64 chatId);

signals:
    void lookChanged();
    void selectedChanged();
    void lastChanged();
    void chatIdChanged();

private:
    ChatRowLook m_look;
    bool m_isSelected = false;
    bool m_isLast = false;
    qint64 m_chatId = 0;
};
