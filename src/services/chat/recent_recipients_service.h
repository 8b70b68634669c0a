#pragma once

#include "services/account/account_prefs.h"

// The chats to which an account has lately sent something on.
class RecentRecipientsService
{
public:
    explicit RecentRecipientsService(const AccountPrefs &preferences) : m_preferences(preferences) {}

    QList<qint64> get() const;                          // the latest first
    void record(const QList<qint64> &chatIds);

private:
    AccountPrefs m_preferences;
};
