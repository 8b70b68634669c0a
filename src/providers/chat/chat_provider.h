#pragma once

#include "chat_session.h"
#include "models/chat.h"

#include <QCoroTask>
#include <QObject>

class ChatList;
class ChatMemory;
class ChatNotices;
class ContactActions;
class FileTypes;
class GroupActions;
class MediaUploads;
class MessageActions;
class MessageLoader;
class MessageStore;
class PresenceTracker;
class PublicProfiles;
class ReactionState;
class ReadMarks;
class TempReconciler;
class TextSender;
class WarmUp;
struct ChatParts;
struct ChatServices;
struct EncodedText;

// The one model of the signed-in account's conversations. Screens read it and act through it.
class ChatProvider : public QObject
{
    Q_OBJECT
public:
    explicit ChatProvider(ChatServices services, QObject *parent = nullptr);
    ~ChatProvider() override;

    // Reading and acting, by subject
    ChatList &list();
    MessageStore &messages();
    MessageLoader &loader();
    ChatMemory &memory();
    ReadMarks &reads();
    FileTypes &fileTypes();
    PublicProfiles &profiles();
    WarmUp &warmUp();
    TextSender &sender();
    MessageActions &actions();
    MediaUploads &uploads();
    PresenceTracker &presence();
    ReactionState &reactions();
    ContactActions &contacts();
    GroupActions &groups();
    TempReconciler &temps();
    const ChatSession &session() const;
    ChatNotices &notices();

    // The session
    void setCurrentUser(qint64 userId);
    QCoro::Task<> init();
    QCoro::Task<> reset(bool wipeDatabase = true);
    QCoro::Task<> resetButUnsent();                                 // which waits for the same user
    void setAppFocused(bool isFocused);
    void setOffline(bool isOffline);
    QCoro::Task<> onAppResumed();
    void storeAnew();                                               // what is in memory: the stored data are lost
    void setActiveChat(std::optional<qint64> chatId);
    void setOutboxWritesEnabled(bool isEnabled);
    void setRepositoryReadsEnabled(bool isEnabled);
    void notify();
    QString titleOf(const Chat &chat) const;                        // with the user's own name for a person

    using MessageChange = std::function<Message(const Message &)>;

signals:
    void changed();                                                 // at most once per turn of the event loop
    void openChatRequested(const Chat &chat, qint64 messageId, bool isFromNotification = false);    // message 0 = none in particular
    void reactionChanged(qint64 messageId, qint64 userId);          // user 0 = unknown
    void ownMessageReaction(qint64 messageId, qint64 userId);
    void deleteFailed(qint64 chatId, qint64 messageId);
    void reactionFailed(qint64 chatId);
    void reactionAccepted(const QString &emoji);                    // the user's, by the service
    void clearFailed(qint64 chatId);
    void editFailed(qint64 chatId, qint64 messageId, const EncodedText &text);      // the text that was refused
    void messageDeleted(qint64 chatId, qint64 messageId);           // by the service, perhaps for this user alone
    void messageChanged(qint64 chatId, qint64 messageId, const ChatProvider::MessageChange &change);
    void chatCleared(qint64 chatId, qint64 upToId);                 // 0 = nobody knows up to which message
    void removedFromGroup(qint64 chatId, const QString &name);
    // Not deleted: nobody knows why it isn't listed any more. Refused: a message that the user has just written there.
    void groupEnded(qint64 chatId, const QString &name, bool isDeleted, bool hasRefused);
    void storageQuotaExceeded();
    void uploadRefused(qint64 chatId, const QString &text);

private:
    void tellTitle();
    QCoro::Task<> refreshActiveChat(qint64 chatId);

    const std::unique_ptr<ChatParts> m_owned;
    ChatParts &m_parts;
    bool m_isNotifying = false;
    QString m_title;                                                // of the open chat, as it was told last
};
