#pragma once

#include "chat_menu_item.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QPointer>

class AppToast;
class OpenChat;
class SessionProviders;
class Texts;

// Who and what a question about a chat is about.
struct ChatInQuestion
{
    Q_GADGET
    QML_VALUE_TYPE(chatInQuestion)
    Q_PROPERTY(qint64 id MEMBER id CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(qint64 partnerId MEMBER partnerId CONSTANT)
    Q_PROPERTY(QString partnerName MEMBER partnerName CONSTANT)
    Q_PROPERTY(bool isChannel MEMBER isChannel CONSTANT)
    Q_PROPERTY(bool canClearForEveryone MEMBER canClearForEveryone CONSTANT)

public:
    qint64 id = 0;
    QString name;
    QString avatarUrl;
    qint64 partnerId = 0;                   // 0 in groups and channels
    QString partnerName;                    // as the service knows it
    bool isChannel = false;
    bool canClearForEveryone = false;

    bool operator==(const ChatInQuestion &) const = default;
};

// Deletes a chat with its pins, and says so when the service refuses. Answers whether it has gone.
QCoro::Task<bool> deleteChatAndTell(SessionProviders &providers, const Texts &texts, QPointer<AppToast> toast, qint64 chatId,
                                    bool forEveryone);

// What the user does to chats from the list.
class ChatActions : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to the home screen")

public:
    ChatActions(SessionProviders &providers, OpenChat &openChat, const Texts &texts, AppToast &toast);

    Q_INVOKABLE QList<ChatMenuItem> menuOf(qint64 chatId) const;
    Q_INVOKABLE ChatInQuestion about(qint64 chatId) const;
    Q_INVOKABLE void togglePin(qint64 chatId);
    Q_INVOKABLE void toggleMute(qint64 chatId);
    Q_INVOKABLE void hide(qint64 chatId);
    Q_INVOKABLE void unhide(qint64 chatId);
    Q_INVOKABLE void clear(qint64 chatId, bool forEveryone);
    Q_INVOKABLE void remove(qint64 chatId, bool forEveryone);
    Q_INVOKABLE void leaveChannel(qint64 chatId);

private:
    QCoro::Task<> removeChat(qint64 chatId, bool forEveryone);
    QCoro::Task<> unsubscribeAndRemove(qint64 chatId, QString name);

    SessionProviders &m_providers;
    OpenChat &m_openChat;
    const Texts &m_texts;
    AppToast &m_toast;
    Turns m_life;
};
