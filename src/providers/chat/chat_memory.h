#pragma once

#include "message_store.h"

// What is remembered of a chat beside its messages: read marks, drafts, scroll offsets, the file types chosen for
// sent files, and other people's public profiles.
class ChatMemory
{
public:
    explicit ChatMemory(ChatRooms &rooms);

    QCoro::Task<> markRead(qint64 chatId);                          // never fails
    void bumpMessageStatusToRead(qint64 chatId, qint64 messageId);
    std::optional<qint64> readWatermark(qint64 chatId) const;       // the last message id marked as read

    void saveDraft(qint64 chatId, const QString &text);
    QString getDraft(qint64 chatId) const;                          // null without one
    void forgetAccount();                                           // at a logout: drafts and read marks of the slot
    void saveScrollPosition(qint64 chatId, double offset);
    std::optional<double> getSavedScrollPosition(qint64 chatId) const;

    void loadFileTypeOverrides();
    void saveFileTypeOverride(qint64 messageId, const QString &type, std::optional<qint64> size,
                              std::optional<int> width, std::optional<int> height);
    void removeFileTypeOverrides(const QList<qint64> &messageIds);
    QList<Message> applyFileTypeOverrides(const QList<Message> &messages) const;

    QCoro::Task<> precacheMessageMedia(Message message);
    QCoro::Task<> precacheChatMedia(qint64 chatId);

    QCoro::Task<> fetchUserInfo(qint64 userId);
    std::optional<User> getUserInfo(qint64 userId) const;

    void reset();
};
