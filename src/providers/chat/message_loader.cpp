#include "message_loader.h"

#include "chat_rooms.h"

MessageLoader::MessageLoader(ChatRooms &) {}
QCoro::Task<> MessageLoader::loadMessages(qint64) { co_return; }
QCoro::Task<bool> MessageLoader::refreshMessages(qint64) { co_return false; }
QCoro::Task<bool> MessageLoader::loadOlderMessages(qint64, std::optional<qint64>) { co_return false; }
QCoro::Task<> MessageLoader::warmUpChatsInBackground() { co_return; }
void MessageLoader::warmChatPixels(qint64, int) {}
Message MessageLoader::mergeServerCopy(const Message &, const Message &server) { return server; }
void MessageLoader::noteConfirmedId(qint64) {}
bool MessageLoader::isRecentlyConfirmed(qint64) const { return false; }
void MessageLoader::reset() {}
