#pragma once

#include "models/message.h"

class AccountPrefs;
struct ChatParts;

// The types that were chosen for sent files, kept in the account's preferences: the service tells others.
class FileTypes
{
public:
    explicit FileTypes(ChatParts &parts) : m_parts(parts) {}

    void loadFileTypeOverrides();
    void saveFileTypeOverride(qint64 messageId, const QString &type, std::optional<qint64> size,
                              std::optional<int> width, std::optional<int> height);
    void removeFileTypeOverrides(const QList<qint64> &messageIds);
    void forgetChat(qint64 chatId);                                 // while its messages are still there
    QList<Message> applyFileTypeOverrides(const QList<Message> &messages) const;

    void reset() { m_fileTypes.clear(); }

private:
    struct FileType
    {
        QString type;
        std::optional<qint64> size;
        std::optional<int> width;
        std::optional<int> height;
    };
    AccountPrefs preferences() const;
    void storeFileTypes();

    ChatParts &m_parts;
    QHash<qint64, FileType> m_fileTypes;                            // by message id
};
