#include "hint_payments.h"

#include "repositories/outbox_repository.h"
#include "services/games/erudit_service.h"
#include "services/transport/api_exception.h"

bool HintPayments::isPaid(qint64 gameId, const QString &position) const
{
    const Payment payment = m_payments.value(gameId);
    return payment.isPaid && payment.position == position;
}

QCoro::Task<std::optional<qint64>> HintPayments::pay(qint64 gameId, QString position)
{
    if (isPaid(gameId, position))
        co_return std::nullopt;
    const bool isRepeated = m_payments.value(gameId).position == position;
    if (!isRepeated)
        m_payments.insert(gameId, {position, OutboxRepository::newOpId()});
    const QString key = m_payments.value(gameId).key;
    const Turn account = m_accounts.current();
    std::optional<qint64> coins;
    try {
        coins = co_await m_service.hintCharge(gameId, key);
    } catch (const ApiException &refusal) {
        const bool isFree = refusal.status == 404;
        const bool wasTaken = isRepeated && refusal.status == 409;
        if (!isFree && !wasTaken) {
            // A key that has surely bought nothing goes: the service might refuse it alike for ever.
            const bool isUnpaid = refusal.status == 402 || (!isRepeated && refusal.status.value_or(0) / 100 == 4);
            if (isUnpaid && account.isCurrent() && paymentWith(gameId, key))
                m_payments.remove(gameId);
            throw;
        }
    }
    if (Payment *payment = account.isCurrent() ? paymentWith(gameId, key) : nullptr)
        payment->isPaid = true;
    co_return coins;
}

HintPayments::Payment *HintPayments::paymentWith(qint64 gameId, const QString &key)
{
    const auto found = m_payments.find(gameId);
    return found != m_payments.end() && found->key == key ? &*found : nullptr;
}

void HintPayments::forgetAccount()
{
    m_accounts.next();
    m_payments.clear();
}
