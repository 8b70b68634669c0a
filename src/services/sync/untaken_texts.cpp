#include "untaken_texts.h"

#include "services/transport/api_service.h"
#include "services/transport/refusal.h"
#include "utils/waiting.h"

using namespace std::chrono_literals;

static constexpr milliseconds questionLimit = 10s;
static constexpr milliseconds longestWait = 60s + 30s + questionLimit;      // with an attempt without an answer: else the machine has slept

static QCoro::Task<bool> answersOtherQuestions(ApiService &api)
{
    try {
        co_await withLimit(api.get(QStringLiteral("/v2/capabilities")), questionLimit);
        co_return true;
    } catch (...) {
        const auto status = refusalStatus(std::current_exception());
        co_return !isServiceAway(status) && *status < 500;
    }
}

// One answer serves all texts that fail within its time: a service in trouble has enough to do.
QCoro::Task<bool> UntakenTexts::isServiceThere()
{
    const milliseconds now = Clock::current().elapsed();
    if (!m_asked || now - *m_asked >= questionLimit) {
        m_asked = now;
        m_answer = {};
        detail::forward(answersOtherQuestions(m_api), m_answer);
    }
    return m_answer.task();
}

QCoro::Task<> UntakenTexts::note(QString clientOpId)
{
    const Turn life = m_life.current();
    const bool isThere = co_await isServiceThere();
    if (!life.isCurrent())
        co_return;
    Refusals &refusals = m_refusals[clientOpId];
    const milliseconds now = Clock::current().elapsed();
    if (isThere && refusals.latest)
        refusals.time += std::min(now - *refusals.latest, longestWait);
    refusals.latest = isThere ? std::optional(now) : std::nullopt;
}

bool UntakenTexts::isStuck(const QString &clientOpId, milliseconds longest) const
{
    return m_refusals.value(clientOpId).time >= longest;
}
