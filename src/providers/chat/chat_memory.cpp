#include "chat_memory.h"

#include "chat_rooms.h"

ChatMemory::ChatMemory(ChatRooms &) {}
QCoro::Task<> ChatMemory::markRead(qint64) { co_return; }
void ChatMemory::bumpMessageStatusToRead(qint64, qint64) {}
std::optional<qint64> ChatMemory::readWatermark(qint64) const { return {}; }
void ChatMemory::saveDraft(qint64, const QString &) {}
QString ChatMemory::getDraft(qint64) const { return {}; }
void ChatMemory::forgetAccount() {}
void ChatMemory::saveScrollPosition(qint64, double) {}
std::optional<double> ChatMemory::getSavedScrollPosition(qint64) const { return {}; }
void ChatMemory::loadFileTypeOverrides() {}
void ChatMemory::saveFileTypeOverride(qint64, const QString &, std::optional<qint64>, std::optional<int>, std::optional<int>) {}
void ChatMemory::removeFileTypeOverrides(const QList<qint64> &) {}
QList<Message> ChatMemory::applyFileTypeOverrides(const QList<Message> &messages) const { return messages; }
QCoro::Task<> ChatMemory::precacheMessageMedia(Message) { co_return; }
QCoro::Task<> ChatMemory::precacheChatMedia(qint64) { co_return; }
QCoro::Task<> ChatMemory::fetchUserInfo(qint64) { co_return; }
std::optional<User> ChatMemory::getUserInfo(qint64) const { return {}; }
void ChatMemory::reset() {}
