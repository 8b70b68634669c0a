#include "message_actions.h"

#include "chat_rooms.h"

MessageActions::MessageActions(ChatRooms &rooms) : m_rooms(rooms) {}

QCoro::Task<> MessageActions::retryMessage(qint64, qint64) { co_return; }
QCoro::Task<bool> MessageActions::editMessage(qint64, qint64, QString, std::optional<QJsonArray>) { co_return false; }
QCoro::Task<bool> MessageActions::deleteMessage(qint64, qint64, bool) { co_return false; }
QCoro::Task<> MessageActions::forwardMessages(QList<qint64>, QList<qint64>) { co_return; }
bool MessageActions::handleRemovedFromGroupError(qint64, std::exception_ptr) { return false; }
void MessageActions::onConnectionRestored() {}
QCoro::Task<> MessageActions::coldStartResumeSends() { co_return; }
void MessageActions::reset() {}
