/*
 * Keeps the latest payment of each game as JSON in the account's preferences, under the game's id.
 * A payment's key is stored before the service is asked, so a later try for the same position
 * sends the same key. After a wait, the turn taken before it tells whether the account is still
 * the same; if not, nothing is written.
 */
#include "hint_payments.h"

#include "repositories/outbox_repository.h"
#include "services/games/erudit_service.h"
#include "services/transport/refusal.h"
#include "utils/json.h"

using namespace Qt::StringLiterals;

static const QString preferencesKey = u"erudit_hint_payments"_s;

// A payment for an earlier position of the game doesn't count.
bool HintPayments::isPaid(qint64 gameId, const QString &position) const
{
    const Payment payment = paymentOf(gameId);
    return payment.isPaid && payment.position == position;
}

QCoro::Task<std::optional<qint64>> HintPayments::pay(qint64 gameId, QString position)
{
    if (isPaid(gameId, position))
        co_return std::nullopt;
    Payment payment = paymentOf(gameId);
    // The same position, stored but unpaid, means that an earlier try has no known outcome: its
    // key is used again. If k1 was sent for position A, a second try for A sends k1, while
    // position B gets a new key and replaces the entry.
    const bool isRepeated = payment.position == position;
    if (!isRepeated) {
        payment = {position, OutboxRepository::newOpId()};
        keep(gameId, payment);
    }
    const Turn account = m_sessions.current();
    // While the answer is awaited, another position may have replaced the entry; this answer must
    // not overwrite it.
    const auto isLatest = [&] { return account.isCurrent() && paymentOf(gameId).key == payment.key; };
    std::optional<qint64> coins;
    try {
        coins = co_await m_service.hintCharge(gameId, payment.key);
    } catch (const ApiException &refusal) {
        // A 404 is taken as nothing to pay, and a 409 to a repeated key as the earlier try having
        // succeeded. Both go on to be stored as paid, with no coins to tell. A 409 at the first
        // try is thrown.
        const bool isFree = refusal.status == 404;
        const bool wasTaken = isRepeated && refusal.status == 409;
        if (!isFree && !wasTaken) {
            // A key that has surely bought nothing goes: the service might refuse it alike for ever.
            const bool isUnpaid = refusal.status == 402 || (!isRepeated && !mayBeDone(std::current_exception()));
            if (isUnpaid && isLatest())
                forget(gameId);
            // Other kinds of exception pass by this catch, and their key stays for the next try.
            throw;
        }
    }
    if (isLatest()) {
        payment.isPaid = true;
        keep(gameId, payment);
    }
    co_return coins;
}

QCoro::Task<> HintPayments::forgetEnded()
{
    const Turn account = m_sessions.current();
    for (const QString &gameId : kept().keys()) {
        const bool isOver = co_await hasEnded(gameId.toLongLong());
        if (!account.isCurrent())
            co_return;
        if (isOver)
            forget(gameId.toLongLong());
    }
}

QCoro::Task<bool> HintPayments::hasEnded(qint64 gameId)
{
    // A failed read counts as not ended: the payment stays until a later check.
    try {
        const EruditState state = co_await m_service.getState(gameId);
        co_return state.isFinished();
    } catch (const ApiException &refusal) {
        co_return refusal.status == 403 || refusal.status == 404;       // the user is out of its chat, or it is gone
    } catch (const std::exception &failure) {
        qInfo("[Erudit] a paid game can't be read: %s", failure.what());
    }
    co_return false;
}

// What is kept

QJsonObject HintPayments::kept() const
{
    return json::parseObject(preferences().getString(preferencesKey).value_or(QString()).toUtf8());
}

HintPayments::Payment HintPayments::paymentOf(qint64 gameId) const
{
    const QJsonValue payment = kept()[QString::number(gameId)];
    return {payment["position"_L1].toString(), payment["key"_L1].toString(), payment["is_paid"_L1].toBool()};
}

void HintPayments::keep(qint64 gameId, const Payment &payment)
{
    QJsonObject payments = kept();
    payments[QString::number(gameId)] = QJsonObject{{"position"_L1, payment.position}, {"key"_L1, payment.key}, {"is_paid"_L1, payment.isPaid}};
    keep(payments);
}

void HintPayments::forget(qint64 gameId)
{
    QJsonObject payments = kept();
    if (payments.contains(QString::number(gameId))) {
        payments.remove(QString::number(gameId));
        keep(payments);
    }
}

void HintPayments::keep(const QJsonObject &payments)
{
    // With the last payment gone the preference itself goes, too.
    if (payments.isEmpty())
        preferences().remove(preferencesKey);
    else
        preferences().setString(preferencesKey, QString::fromUtf8(json::compact(payments)));
}
