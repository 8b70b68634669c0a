#pragma once

#include "services/account/account_entry.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

// A signed-in account as a row shows it.
struct AccountLook
{
    Q_GADGET
    QML_VALUE_TYPE(accountLook)
    Q_PROPERTY(int slot MEMBER slot CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString handle MEMBER handle CONSTANT)       // under which others find it; "" = none
    Q_PROPERTY(QString details MEMBER details CONSTANT)     // the same, and whether it is quiet
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(bool isQuiet MEMBER isQuiet CONSTANT)        // it raises no notifications
    Q_PROPERTY(bool isActive MEMBER isActive CONSTANT)

public:
    int slot = 0;
    QString name;
    QString handle;
    QString details;
    QString avatarUrl;
    bool isQuiet = false;
    bool isActive = false;

    static AccountLook of(const AccountEntry &account, bool isActive);
    bool operator==(const AccountLook &) const = default;
};
