#pragma once

#include "models/read_receipt.h"
#include "models/user.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QQmlEngine>

class ChatProvider;

// A member of a group and whether they have read a message.
struct MessageReader
{
    Q_GADGET
    QML_VALUE_TYPE(messageReader)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(bool hasRead MEMBER hasRead CONSTANT)
    Q_PROPERTY(QString text MEMBER text CONSTANT)

public:
    QString name;
    QString avatarUrl;
    bool hasRead = false;
    QString text;                           // when, or that they haven't

    // First those who have, in the service's order.
    static QList<MessageReader> of(const ReadReceiptInfo &info, const QList<User> &members, qint64 authorId, const QDateTime &now);
};

// Who has read the message whose menu is open.
class MessageReaders : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QVariantList all READ all NOTIFY changed)
    Q_PROPERTY(QVariantList first READ first NOTIFY changed)    // at most four who have read it

public:
    explicit MessageReaders(ChatProvider &chats) : m_chats(chats) {}

    QCoro::Task<> load(qint64 chatId, qint64 messageId);
    QString title() const;
    QVariantList all() const;
    QVariantList first() const;

signals:
    void changed();

private:
    ChatProvider &m_chats;
    std::optional<ReadReceiptInfo> m_info;
    QList<MessageReader> m_readers;
    Turns m_turns;
};
