#include "text_sender.h"

#include "chat_rooms.h"

TextSender::TextSender(ChatRooms &rooms) : m_rooms(rooms) {}

QCoro::Task<> TextSender::sendMessage(qint64, QString, Options) { co_return; }
QDateTime TextSender::monotonicSendTime(qint64) const { return {}; }
bool TextSender::isOutboxOpen() const { return false; }
QCoro::Task<> TextSender::driveV1Send(qint64, qint64) { co_return; }
QCoro::Task<> TextSender::kickV1SendsNow() { co_return; }
void TextSender::withdraw(qint64) {}
bool TextSender::isV1TextTemp(const Message &) const { return false; }
bool TextSender::isDriven(qint64) const { return false; }
bool TextSender::hasActiveSends() const { return false; }
bool TextSender::isTransientSendError(std::exception_ptr) { return false; }
void TextSender::reset() {}
