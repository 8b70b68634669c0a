#include "recent_recipients_service.h"

namespace {
const QString key = QStringLiteral("recent_recipients_v1");
constexpr int limit = 14;
}

QList<qint64> RecentRecipientsService::get() const
{
    QList<qint64> ids;
    for (const QString &text : m_preferences.getStringList(key).value_or(QStringList())) {
        bool isId = false;
        const qint64 id = text.toLongLong(&isId);
        if (isId)
            ids.append(id);
    }
    return ids;
}

void RecentRecipientsService::record(const QList<qint64> &chatIds)
{
    QList<qint64> ids = chatIds;
    ids.removeIf([](qint64 id) { return id <= 0; });
    if (ids.isEmpty())
        return;
    QStringList texts;
    for (const qint64 id : ids + get()) {
        const QString text = QString::number(id);
        if (!texts.contains(text) && texts.size() < limit)
            texts.append(text);
    }
    m_preferences.setStringList(key, texts);
}
