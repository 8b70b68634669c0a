#pragma once

#include "services/account/account_registry.h"

#include <QObject>

// The eight emoji that the active account is offered first to react with: those it chose last, then the usual ones.
class RecentReactions : public QObject
{
    Q_OBJECT
    Q_PROPERTY(QStringList current READ current NOTIFY changed)

public:
    RecentReactions(Preferences &preferences, const AccountRegistry &accounts) : m_preferences(preferences), m_accounts(accounts) {}

    QStringList current() const;
    void record(const QString &emoji);                  // one that is offered already keeps its place

signals:
    void changed();

private:
    Preferences &m_preferences;
    const AccountRegistry &m_accounts;
};
