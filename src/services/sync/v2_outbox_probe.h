#pragma once

#include "repositories/outbox_repository.h"
#include "self_test.h"

class OutboxService;
class OutboxWorker;
class V2Capabilities;
class V2Stack;

// Sends a message through the outbox, finds its event in the log, and deletes it the same way.
class V2OutboxProbe : public SelfTest
{
public:
    V2OutboxProbe(V2Stack &stack, const V2Capabilities &capabilities, OutboxService &outbox, OutboxWorker &worker)
        : SelfTest(QStringLiteral("outbox-probe")), m_stack(stack), m_capabilities(capabilities), m_outbox(outbox),
          m_worker(worker) {}

private:
    QString obstacle() const override;
    QCoro::Task<> runUnsafe() override;
    QCoro::Task<std::optional<DbOutboxData>> waitForFinalStatus(QString clientOpId);

    V2Stack &m_stack;
    const V2Capabilities &m_capabilities;
    OutboxService &m_outbox;
    OutboxWorker &m_worker;
};
