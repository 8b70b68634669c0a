#include "message_merge.h"

namespace message_merge {

Attachment bareFile(const Attachment &attachment)
{
    Attachment file;
    file.id = attachment.id;
    file.path = attachment.path;
    file.type = attachment.type;
    file.size = attachment.size;
    file.filename = attachment.filename;
    file.mimeType = attachment.mimeType;
    file.width = attachment.width;
    file.height = attachment.height;
    file.duration = attachment.duration;
    file.thumbnail = attachment.thumbnail;
    file.waveform = attachment.waveform;
    return file;
}

bool takeLocalFiles(Attachment &file, const Attachment &first, const Attachment &second)
{
    const Attachment &own = first.localFilePath.isEmpty() ? second : first;
    const Attachment &seen = first.localPreviewPath.isEmpty() ? second : first;
    if (file.localFilePath == own.localFilePath && file.localPreviewPath == seen.localPreviewPath)
        return false;
    Attachment known = bareFile(file);
    known.localFilePath = own.localFilePath;
    known.localFileTime = own.localFileTime;
    known.localPreviewPath = seen.localPreviewPath;
    file = known;
    return true;
}

void keepLocalFiles(Message &copy, const Message &local)
{
    const qsizetype shared = std::min(copy.attachments.size(), local.attachments.size());
    for (qsizetype i = 0; i < shared; ++i) {
        Attachment file = copy.attachments.at(i);
        if (takeLocalFiles(file, file, local.attachments.at(i)))
            copy.attachments[i] = file;
    }
}

std::optional<QJsonObject> overlaidMeta(const std::optional<QJsonObject> &local,
                                        const std::optional<QJsonObject> &server)
{
    if (!local || local->isEmpty())
        return server;
    QJsonObject meta = *local;
    const QJsonObject newer = server.value_or(QJsonObject());
    for (auto entry = newer.begin(); entry != newer.end(); ++entry)
        meta.insert(entry.key(), entry.value());
    return meta;
}

}
