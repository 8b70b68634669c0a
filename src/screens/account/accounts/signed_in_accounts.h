#pragma once

#include "account_look.h"

#include "utils/turns.h"

#include <QCoroTask>
#include <QQmlParserStatus>

class SessionProviders;
enum class AccountSwitchOutcome;

// The accounts of this machine, and the ways between them. What lies over the first screen closes when one is taken,
// and stays where it can't be.
class SignedInAccounts : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QVariantList all READ all NOTIFY changed)                // worth listing; a single one has no need to be
    Q_PROPERTY(QVariantList others READ others NOTIFY changed)          // than the active one
    Q_PROPERTY(QList<int> unread READ unread NOTIFY changed)            // by slot: a count that changes leaves the rows as they are
    Q_PROPERTY(bool canAdd READ canAdd NOTIFY changed)
    Q_PROPERTY(bool hasUnread READ hasUnread NOTIFY changed)            // any of the others
    Q_PROPERTY(QString returnName READ returnName NOTIFY changed)       // to whom a sign-in can be left; "" = nobody

public:
    QVariantList all() const;
    QVariantList others() const;
    QList<int> unread() const;
    bool canAdd() const;
    bool hasUnread() const;
    QString returnName() const;

    Q_INVOKABLE void refresh();                             // the others' unread messages
    Q_INVOKABLE void switchTo(int slot);
    Q_INVOKABLE void add();
    Q_INVOKABLE void goBack();                              // from the sign-in
    Q_INVOKABLE void logOut();                              // unless something would be lost: see lossFeared()
    Q_INVOKABLE void logOutAnyway();

    void classBegin() override;
    void componentComplete() override {}

signals:
    void changed();
    void lossFeared();

private:
    AccountLook lookOf(const AccountEntry &account) const;
    bool leave();                                           // false: not now, and the user knows why
    QCoro::Task<> logOutWithoutLoss();

    SessionProviders *m_providers = nullptr;
    Turns m_life;
};
