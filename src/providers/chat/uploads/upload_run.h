#pragma once

#include "models/upload_task.h"
#include "providers/chat/messages/message_store.h"
#include "utils/turns.h"

class UploadClient;
struct ChatParts;
struct UploadFailure;

using UploadTaskPtr = std::shared_ptr<UploadTask>;

// One attempt to bring the file of a temporary message to the service. A task that is cancelled, or whose account is
// left, ends it at its next step.
class UploadRun
{
public:
    UploadRun(ChatParts &parts, UploadTaskPtr task, MessagePtr temp);
    virtual ~UploadRun() = default;

    QCoro::Task<> run();                    // never fails

protected:
    virtual QCoro::Task<Message> send() = 0;            // answers the service's copy
    virtual void failed(const UploadFailure &failure) = 0;
    virtual void cancelled() {}

    bool isStopped() const { return m_task->cancelled || !m_account.isCurrent(); }
    void checkStopped() const;              // throws when it is, or when the message has come by another way
    void beginPhase(UploadTask::Phase phase, double progress = 0);
    // What ends the transfer, until the result is gone. `bytes` are those to be sent.
    std::shared_ptr<UploadClient> openTransfer(qint64 bytes);
    void noteSent(double fraction);
    void giveUp(const UploadFailure &failure);          // until somebody tries again
    QCoro::Task<> seedCache(QString key, QString url, QString path, QString extension);     // never fails

    ChatParts &m_parts;
    const UploadTaskPtr m_task;
    const MessagePtr m_temp;

private:
    void finish(const Message &server);

    const Turn m_account;
};
