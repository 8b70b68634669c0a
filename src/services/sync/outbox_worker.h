#pragma once

#include "outbox_result.h"
#include "repositories/outbox_repository.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <map>

class ApiService;
class DeviceIdentity;
class UntakenTexts;
class V2Capabilities;
class V2Stack;

// Sends the outbox, one row after another in their order: every 2 s, and when kicked.
class OutboxWorker
{
public:
    using Listener = std::function<void(const DbOutboxData &row, const OutboxResult &result)>;

    OutboxWorker(V2Stack &stack, const V2Capabilities &capabilities, ApiService &api, DeviceIdentity &device, UntakenTexts &untaken)
        : m_stack(stack), m_capabilities(capabilities), m_api(api), m_device(device), m_untaken(untaken) {}

    void start();
    void stop() { m_timer.stop(); }         // a running pass goes on to its end
    QCoro::Task<> tick();                   // one pass over the due rows, unless one is running; never fails
    bool isSendingText() const { return m_text.isCurrent(); }       // also one that was withdrawn since: it may get through

    // Called with every final outcome, and the row as it was before the send. Answers what removes the listener.
    std::function<void()> onComplete(Listener listener);

private:
    struct Attempt;

    QCoro::Task<> sendDueRows();
    QCoro::Task<> processOne(DbOutboxData row);
    QCoro::Task<Attempt> attempt(DbOutboxData row);
    QCoro::Task<QJsonValue> dispatch(DbOutboxData row);
    QCoro::Task<> finish(DbOutboxData row, Attempt attempt);
    QCoro::Task<> scheduleRetry(DbOutboxData row, Attempt attempt);
    QCoro::Task<bool> giveUp(DbOutboxData row, QString error, Attempt attempt);         // false: it goes on
    QCoro::Task<> refuse(DbOutboxData row, Attempt attempt);
    QCoro::Task<> reclaimOrphans(std::chrono::seconds age);
    QCoro::Task<> failStaleSends();
    void fireComplete(const DbOutboxData &row, const OutboxResult &result);

    V2Stack &m_stack;
    const V2Capabilities &m_capabilities;
    ApiService &m_api;
    DeviceIdentity &m_device;
    UntakenTexts &m_untaken;
    Timer m_timer;
    Turns m_life;
    Turn m_pass;                            // current while one runs; the next account's doesn't wait for it
    Turn m_text;                            // current while it is at a text
    std::shared_ptr<std::map<int, Listener>> m_listeners = std::make_shared<std::map<int, Listener>>();
    int m_lastListener = 0;
};
