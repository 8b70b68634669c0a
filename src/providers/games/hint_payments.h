#pragma once

#include "services/account/account_part.h"
#include "services/account/account_prefs.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QJsonObject>

class EruditService;

// Pays for the word game's hints once for each position: also when the answer is lost, the game is opened anew or the
// program was closed. The latest payment of each game is kept until the game has ended.
class HintPayments : public AccountPart
{
public:
    HintPayments(EruditService &service, Preferences &preferences, const AccountRegistry &accounts)
        : m_service(service), m_preferences(preferences), m_accounts(accounts)
    {
    }

    bool isPaid(qint64 gameId, const QString &position) const;
    // Answers the coins that are left, where the service has told them; throws what kept it from being paid.
    QCoro::Task<std::optional<qint64>> pay(qint64 gameId, QString position);

    void forget(qint64 gameId);
    QCoro::Task<> forgetEnded();                // perhaps while nobody was looking
    void forgetAccount() override { m_sessions.next(); }

private:
    struct Payment
    {
        QString position;
        QString key;
        bool isPaid = false;
    };

    Payment paymentOf(qint64 gameId) const;
    void keep(qint64 gameId, const Payment &payment);
    QCoro::Task<bool> hasEnded(qint64 gameId);
    AccountPrefs preferences() const { return {m_preferences, m_accounts.scope()}; }
    QJsonObject kept() const;                   // by game
    void keep(const QJsonObject &payments);

    EruditService &m_service;
    Preferences &m_preferences;
    const AccountRegistry &m_accounts;
    Turns m_sessions;
};
