#pragma once

#include "account_entry.h"

#include <QCoroTask>

class ApiService;
class Preferences;

// Asks the service how many messages wait for an account that is signed in, but not the active one.
class AccountUnread
{
public:
    AccountUnread(ApiService &api, Preferences &preferences) : m_api(api), m_preferences(preferences) {}

    QCoro::Task<std::optional<int>> fetch(AccountEntry account);        // none: it can't be told. Never fails

private:
    QCoro::Task<std::optional<int>> fetchCount(AccountScope scope);
    QCoro::Task<int> countInChats(AccountScope scope, QStringList hiddenChatIds);

    ApiService &m_api;
    Preferences &m_preferences;
};
