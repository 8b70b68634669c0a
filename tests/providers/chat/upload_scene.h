#pragma once

#include "kit/test_account.h"
#include "models/upload_task.h"
#include "providers/chat/uploads/media_uploads.h"
#include "service/world/world.h"

#include <QImage>

// Anna's client with files to send to Boris, and what has become of them.
struct UploadScene
{
    void open()
    {
        service = std::make_unique<standin::Service>();
        service->start();
        anna = service->addUser("Anna");
        boris = service->addUser("Boris");
        chat = service->personalChat(anna, boris);
        group = service->group("Hikers", anna, {boris});
        client = std::make_unique<TestAccount>(*service, anna);
        client->open();
        rest();                                             // it looks for what is unsent, and shall find nothing of the test
    }
    void close()
    {
        client.reset();
        service.reset();
    }

    std::unique_ptr<standin::Service> service;
    standin::Id anna = 0, boris = 0, chat = 0, group = 0;
    std::unique_ptr<TestAccount> client;
    QTemporaryDir files;
    int fileCount = 0;

    MediaUploads &uploads() { return client->chats().uploads(); }
    MessageStore &messages() { return client->chats().messages(); }

    QString newFile(const QString &extension, qint64 size = 3000)
    {
        const QString path = files.filePath(QString("%1.%2").arg(++fileCount).arg(extension));
        QFile file(path);
        (void)file.open(QIODevice::WriteOnly);
        file.write(QByteArray(size, char('a' + fileCount % 26)) + QByteArray::number(fileCount));
        return path;
    }
    QString newPicture()                                    // that can be read
    {
        const QString path = files.filePath(QString("%1.jpg").arg(++fileCount));
        return QImage(4, 4, QImage::Format_RGB32).save(path) ? path : QString();
    }
    MediaUploads::MediaDraft draft(const QString &path, const QString &type = "file")
    {
        return {.chatId = chat, .filePath = path, .attachmentType = type,
                .fileSize = QFile(path).size(), .fileName = path.section('/', -1)};
    }
    qint64 send(const QString &extension = "txt") { return uploads().sendMediaInBubble(draft(newFile(extension))); }
    QString phase(qint64 tempId)
    {
        const UploadTask *task = uploads().getUploadTask(tempId);
        return task ? QVariant::fromValue(task->phase()).toString().toLower() : "none";
    }
    bool reaches(qint64 tempId, const QString &wanted) { return waitUntil([&] { return phase(tempId) == wanted; }); }

    // The names of the files in the chat, as its members see it.
    QStringList arrived()
    {
        return service->with([this](standin::World &world) {
            QStringList names;
            for (const auto &[id, message] : world.chat(chat).messages) {
                for (const QJsonValue attachment : message.attachments)
                    names.append(attachment["filename"].toString());
                if (!message.honeycomb.isEmpty())
                    names.append("round video");
            }
            return names;
        });
    }
    QStringList shown()                                     // status and file of every message in the client
    {
        QStringList shown;
        for (const MessagePtr &message : messages().getMessages(chat))
            shown.append(nameOf(message->status) + ' ' + (message->honeycomb ? "round video" : message->attachments.value(0).filename));
        return shown;
    }
};
