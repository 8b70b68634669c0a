#pragma once

#include "platform/notifier.h"
#include "platform/push_port.h"
#include "services/account/account_registry.h"

// The account that a push is for.
struct PushRecipient
{
    static constexpr QLatin1String callPayload{"call"};     // of the call's notification, which belongs to no chat

    std::optional<qint64> recipientId;
    std::optional<AccountEntry> account;    // absent for the active one

    static PushRecipient of(const PushMessage &push, const AccountRegistry &accounts);

    QString payload(const QString &chatId, const QString &messageId) const;
    QString title(const QString &title) const;
    qint64 notificationId(std::optional<qint64> chatId, qint64 otherwise) const;        // differs between accounts

    // The account to change to before a clicked notification can be followed.
    static std::optional<AccountEntry> otherAccountOfPayload(const QString &payload, const AccountRegistry &accounts);
    static QList<qint64> clearableForActiveAccount(const QList<ShownNotification> &shown, const AccountRegistry &accounts,
                                                   std::optional<qint64> chatId = {});          // none: of all its chats
};
