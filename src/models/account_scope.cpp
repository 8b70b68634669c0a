#include "account_scope.h"

#include <QRegularExpression>

QString AccountScope::prefsKey(const QString &key) const
{
    return m_slot == 0 ? key : QStringLiteral("s%1.%2").arg(m_slot).arg(key);
}

QString AccountScope::secureKey(const QString &key) const
{
    return m_slot == 0 ? key : QStringLiteral("%1.s%2").arg(key).arg(m_slot);
}

QString AccountScope::tokenKey() const
{
    return secureKey(QStringLiteral("auth_token"));
}

QString AccountScope::deviceIdKey() const
{
    return secureKey(QStringLiteral("kolta.device_id.v2"));
}

QString AccountScope::dbFileName() const
{
    return m_slot == 0 ? QStringLiteral("kolta.db") : QStringLiteral("kolta_s%1.db").arg(m_slot);
}

QString AccountScope::toString() const
{
    return QStringLiteral("AccountScope(slot %1)").arg(m_slot);
}

int AccountScope::slotOfPrefsKey(const QString &key)
{
    static const QRegularExpression slotPrefix(QStringLiteral("^s(\\d+)\\."));
    return slotPrefix.match(key).captured(1).toInt();
}
