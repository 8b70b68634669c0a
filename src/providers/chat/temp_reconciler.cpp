#include "temp_reconciler.h"

#include "chat_rooms.h"

TempReconciler::TempReconciler(ChatRooms &rooms) : m_rooms(rooms) {}

void TempReconciler::replaceTempMessage(qint64, qint64, const Message &, const Message &) {}
void TempReconciler::scheduleStatusCatchup(qint64) {}
void TempReconciler::bumpLaterTempsInList(MessageList &, qint64, const QDateTime &) {}
void TempReconciler::noteRealId(qint64, qint64) {}
void TempReconciler::forgetTempId(qint64) {}
std::optional<qint64> TempReconciler::tempIdForReal(qint64) const { return {}; }
int TempReconciler::matchTempForEcho(const MessageList &, const Message &) const { return -1; }
MessagePtr TempReconciler::findTempForServerCopy(qint64, const Message &) const { return {}; }
void TempReconciler::onOutboxComplete(const DbOutboxData &, const OutboxResult &) {}
void TempReconciler::onApplierTempReconciled(const TempAdopted &) {}
void TempReconciler::onV2ChatClearedApplied(const ChatCleared &) {}
QCoro::Task<> TempReconciler::reconcileSendingTemps() { co_return; }
QCoro::Task<> TempReconciler::syncFailedTempsWithOutbox() { co_return; }
void TempReconciler::reset() {}
