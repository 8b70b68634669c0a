#pragma once

#include "services/account/account_part.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QHash>

class EruditService;

// Pays for the word game's hints once for each position: also when the answer is lost, or the game is opened anew.
class HintPayments : public AccountPart
{
public:
    explicit HintPayments(EruditService &service) : m_service(service) {}

    bool isPaid(qint64 gameId, const QString &position) const;
    // Answers the coins that are left, where the service has told them; throws what kept it from being paid.
    QCoro::Task<std::optional<qint64>> pay(qint64 gameId, QString position);

    void forgetAccount() override;

private:
    struct Payment
    {
        QString position;
        QString key;
        bool isPaid = false;
    };

    Payment *paymentWith(qint64 gameId, const QString &key);

    EruditService &m_service;
    QHash<qint64, Payment> m_payments;          // the latest of each game
    Turns m_accounts;
};
