#include "file_types.h"

#include "message_merge.h"
#include "message_store.h"
#include "providers/chat/chat_parts.h"
#include "services/account/account_prefs.h"
#include "utils/json.h"

#include <QDebug>

using namespace Qt::Literals::StringLiterals;

static const auto fileTypesKey = u"file_type_overrides"_s;

AccountPrefs FileTypes::preferences() const
{
    return AccountPrefs(m_parts.services.preferences, m_parts.services.accounts.scope());
}

void FileTypes::loadFileTypeOverrides()
{
    const auto stored = preferences().getString(fileTypesKey);
    if (!stored)
        return;
    m_fileTypes.clear();
    const QJsonDocument document = QJsonDocument::fromJson(stored->toUtf8());
    if (!document.isObject()) {
        qWarning() << "[ChatProvider] Failed to load file overrides: not a JSON object";
        return;
    }
    const QJsonObject all = document.object();
    for (auto entry = all.begin(); entry != all.end(); ++entry) {
        const QJsonObject file = entry->toObject();
        m_fileTypes.insert(entry.key().toLongLong(), {json::text(file["type"_L1]), json::looseInt(file["size"_L1]),
                                                      json::looseInt(file["width"_L1]), json::looseInt(file["height"_L1])});
    }
}

void FileTypes::storeFileTypes()
{
    QJsonObject all;
    for (auto file = m_fileTypes.cbegin(); file != m_fileTypes.cend(); ++file) {
        QJsonObject entry;
        json::put(entry, "type"_L1, file->type);
        json::put(entry, "size"_L1, file->size);
        json::put(entry, "width"_L1, file->width);
        json::put(entry, "height"_L1, file->height);
        all.insert(QString::number(file.key()), entry);
    }
    preferences().setString(fileTypesKey, json::compact(all));
}

void FileTypes::saveFileTypeOverride(qint64 messageId, const QString &type, std::optional<qint64> size,
                                     std::optional<int> width, std::optional<int> height)
{
    m_fileTypes.insert(messageId, {type, size, width, height});
    storeFileTypes();
}

void FileTypes::removeFileTypeOverrides(const QList<qint64> &messageIds)
{
    const qsizetype before = m_fileTypes.size();
    for (const qint64 id : messageIds)
        m_fileTypes.remove(id);
    if (m_fileTypes.size() != before)
        storeFileTypes();
}

QList<Message> FileTypes::applyFileTypeOverrides(const QList<Message> &messages) const
{
    if (m_fileTypes.isEmpty())
        return messages;
    QList<Message> typed = messages;
    for (qsizetype i = 0; i < messages.size(); ++i) {
        const auto chosen = m_fileTypes.constFind(messages.at(i).id);
        if (chosen == m_fileTypes.cend())
            continue;
        for (Attachment &file : typed[i].attachments) {
            file = message_merge::bareFile(file);
            file.type = chosen->type.isNull() ? file.type : chosen->type;
            file.size = chosen->size ? chosen->size : file.size;
            file.width = chosen->width ? chosen->width : file.width;
            file.height = chosen->height ? chosen->height : file.height;
        }
    }
    return typed;
}

void FileTypes::forgetChat(qint64 chatId)
{
    QList<qint64> ids;
    for (const MessagePtr &message : m_parts.messages.getAllMessages(chatId))
        ids.append(message->id);
    removeFileTypeOverrides(ids);
}
