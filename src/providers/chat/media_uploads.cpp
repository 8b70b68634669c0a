#include "media_uploads.h"

#include "chat_rooms.h"

MediaUploads::MediaUploads(ChatRooms &rooms) : m_rooms(rooms) {}

qint64 MediaUploads::sendMediaInBubble(const MediaDraft &) { return 0; }
void MediaUploads::sendHoneycombInBubble(qint64, const QString &, int) {}
UploadTask *MediaUploads::getUploadTask(qint64) const { return nullptr; }
QList<UploadTask *> MediaUploads::tasks() const { return {}; }
QStringList MediaUploads::filesInUse() const { return {}; }
QCoro::Task<> MediaUploads::retryUpload(qint64) { co_return; }
void MediaUploads::cancelUpload(qint64) {}
bool MediaUploads::resurrectUploadFromMessage(const Message &) { return false; }
QCoro::Task<> MediaUploads::restoreMediaUploads() { co_return; }
void MediaUploads::kickWaitingUploads() {}
void MediaUploads::scheduleUploadTaskCleanup(qint64) {}
Message MediaUploads::withTaskKnowledge(qint64, const Message &echo) { return echo; }
void MediaUploads::suspendUploads() {}
void MediaUploads::reset() {}
