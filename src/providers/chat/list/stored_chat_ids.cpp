#include "stored_chat_ids.h"

namespace stored_chat_ids {

QList<qint64> read(const AccountPrefs &preferences, const QString &key)
{
    QList<qint64> ids;
    for (const QString &text : preferences.getStringList(key).value_or(QStringList())) {
        bool isNumber = false;
        const qint64 id = text.toLongLong(&isNumber);
        if (isNumber)
            ids.append(id);
    }
    return ids;
}

void write(AccountPrefs preferences, const QString &key, const QList<qint64> &ids)
{
    QStringList texts;
    for (const qint64 id : ids)
        texts.append(QString::number(id));
    preferences.setStringList(key, texts);
}

} // namespace stored_chat_ids
