#pragma once

#include "models/message.h"

#include <QCoroTask>

struct ChatParts;
struct UnsentChange;

// Messages that were deleted before the service had confirmed them. When one turns out to have got through all the
// same, in this run or a later one, its copy at the service is deleted too.
class WithdrawnSends
{
public:
    explicit WithdrawnSends(ChatParts &parts) : m_parts(parts) {}

    void add(qint64 chatId, qint64 tempId, const QString &clientOpId);
    void recall(const UnsentChange &change);            // from an earlier run
    void forget(qint64 tempId);                         // it will be sent after all
    // For whoever brings a new message of the service: true = it was withdrawn, don't show or store it.
    bool takeBack(qint64 chatId, qint64 messageId, const QString &clientOpId);
    bool takeBack(const Message &confirmed) { return takeBack(confirmed.chatId, confirmed.id, confirmed.clientOpId()); }
    bool takeBackTemp(qint64 chatId, qint64 messageId, qint64 tempId);

    void reset() { m_sends.clear(); }

private:
    struct Send
    {
        QString clientOpId;
        qint64 tempId;
        bool isTakenBack = false;
    };
    bool takeBack(Send &send, qint64 chatId, qint64 messageId);
    QCoro::Task<> deleteCopy(qint64 chatId, qint64 messageId, qint64 tempId);

    ChatParts &m_parts;
    QList<Send> m_sends;
};
