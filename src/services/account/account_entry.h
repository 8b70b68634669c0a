#pragma once

#include "models/account_scope.h"

#include <QJsonObject>

#include <optional>

// One remembered, signed-in account.
struct AccountEntry
{
    int slot = 0;
    qint64 userId = 0;
    QString name;
    QString zid;
    QString username;
    QString avatar;
    bool notificationsOff = false;

    AccountScope scope() const { return AccountScope(slot); }
    QJsonObject toJson() const;
    static std::optional<AccountEntry> tryFromJson(const QJsonValue &value);

    bool operator==(const AccountEntry &) const = default;
};
