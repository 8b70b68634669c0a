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

Attachment withLocalFiles(const Attachment &attachment, const Attachment &local)
{
    Attachment file = bareFile(attachment);
    file.localFilePath = local.localFilePath;
    file.localPreviewPath = local.localPreviewPath;
    return file;
}

void keepLocalFiles(Message &copy, const Message &local)
{
    const qsizetype shared = std::min(copy.attachments.size(), local.attachments.size());
    for (qsizetype i = 0; i < shared; ++i) {
        const bool isKnown = !copy.attachments.at(i).localFilePath.isEmpty();
        if (!isKnown && !local.attachments.at(i).localFilePath.isEmpty())
            copy.attachments[i] = withLocalFiles(copy.attachments.at(i), local.attachments.at(i));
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
