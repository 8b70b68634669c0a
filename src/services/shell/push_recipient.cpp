#include "push_recipient.h"

namespace {

PushRecipient recipient(const QString &id, const AccountRegistry &accounts)
{
    bool isNumber = false;
    const qint64 userId = id.toLongLong(&isNumber);
    if (!isNumber)
        return {};
    std::optional<AccountEntry> account = accounts.entryForUser(userId);
    if (account && account->slot == accounts.activeSlot())
        account.reset();
    return {userId, account};
}

} // namespace

PushRecipient PushRecipient::of(const PushMessage &push, const AccountRegistry &accounts)
{
    return recipient(push.data.value("recipient_id"), accounts);
}

QString PushRecipient::payload(const QString &chatId, const QString &messageId) const
{
    const QString payload = chatId + u'|' + messageId;
    return account ? payload + u'|' + QString::number(*recipientId) : payload;
}

QString PushRecipient::title(const QString &title) const
{
    return account ? title + QStringLiteral(" → ") + account->name : title;
}

qint64 PushRecipient::notificationId(std::optional<qint64> chatId, qint64 otherwise) const
{
    if (!chatId)
        return otherwise;
    return account ? qint64(qHashMulti(0, *recipientId, *chatId) & 0x7FFFFFFF) : *chatId;
}

std::optional<AccountEntry> PushRecipient::otherAccountOfPayload(const QString &payload, const AccountRegistry &accounts)
{
    const QStringList fields = payload.split(u'|');
    return fields.size() < 3 ? std::nullopt : recipient(fields[2], accounts).account;
}

QList<qint64> PushRecipient::clearableForActiveAccount(const QList<ShownNotification> &shown, const AccountRegistry &accounts,
                                                       std::optional<qint64> chatId)
{
    QList<qint64> ids;
    if (shown.isEmpty())
        return ids;
    const QString wanted = chatId ? QString::number(*chatId) : QString();       // every chat of a long list asks
    for (const ShownNotification &notification : shown) {
        const QStringView subject = QStringView(notification.payload).left(notification.payload.indexOf(u'|'));
        const bool isWanted = !chatId || subject == wanted || subject.isEmpty();       // of a whole account, which is in the window by now
        const bool isCall = notification.payload == callPayload;                        // it goes when that does
        if (isWanted && !isCall && !otherAccountOfPayload(notification.payload, accounts))
            ids.append(notification.id);
    }
    return ids;
}
