#include "file_picking.h"

#include "file_sending.h"
#include "l10n/texts.h"
#include "platform/file_dialogs.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/uploads/media_uploads.h"
#include "providers/session_providers.h"
#include "screens/chat/previews/send_previews.h"
#include "services/media/image_compressor.h"
#include "utils/background.h"
#include "utils/size_text.h"

#include <QtConcurrent>

#include <qcorofuture.h>

using namespace Qt::StringLiterals;

// Choosing

FilePicking::FilePicking(SessionProviders &providers, const Texts &texts, FileSending &files, SendPreviews &previews, QObject *parent)
    : QObject(parent), m_providers(providers), m_texts(texts), m_files(files), m_previews(previews)
{
}

void FilePicking::pickPhotoVideo(bool sendOriginal)
{
    if (!std::exchange(m_isChoosing, true))
        inBackground(pickFiles(sendOriginal));
}

void FilePicking::pickDocument()
{
    if (!std::exchange(m_isChoosing, true))
        inBackground(pickFile());
}

QCoro::Task<> FilePicking::pickFiles(bool sendOriginal)
{
    const Turn life = m_files.life();
    const QStringList paths = co_await m_providers.dialogs.openFiles(m_texts.get<"chooseFiles">());
    if (!life.isCurrent())
        co_return;
    m_isChoosing = false;
    if (paths.size() > 1)
        co_await sendSeveral(paths, sendOriginal);
    else if (paths.isEmpty())
        co_return;
    else if (ImageCompressor::isImage(paths[0]) || ImageCompressor::isVideo(paths[0]))
        co_await sendMedium(paths[0], sendOriginal);
    else
        co_await sendFile(paths[0]);
}

QCoro::Task<> FilePicking::pickFile()
{
    const Turn life = m_files.life();
    const std::optional<QString> path = co_await m_providers.dialogs.openFile(m_texts.get<"chooseFile">());
    if (!life.isCurrent())
        co_return;
    m_isChoosing = false;
    if (!path)
        co_return;
    const QFuture<PreviewedFile> reading = QtConcurrent::run(PreviewedFile::read, *path, QString());
    PreviewedFile file = co_await reading;
    file.sign = FileSign::amongAny(file.name);
    if (life.isCurrent())
        emit documentPicked(file, size_text::fromKilobytes(std::max<qint64>(0, file.bytes)));
}

// Sending

void FilePicking::sendDocument(const QString &path)
{
    inBackground(m_files.uploadFile({.path = path, .sendAsFile = true}));
}

QCoro::Task<> FilePicking::sendMedium(QString path, bool sendOriginal)
{
    const Turn life = m_files.life();
    std::optional<Deferred<QString>> smaller;               // is made while the user writes a caption
    if (ImageCompressor::isVideo(path) && !sendOriginal)
        smaller = m_providers.chat.uploads().precompressVideo(path);
    const SendPreviews::Medium medium{.path = path, .goesAsFile = sendOriginal};
    const std::optional<SendChoice> choice = co_await m_previews.showMedium(medium);
    if (!choice || !life.isCurrent()) {
        if (smaller)
            smaller->resolve({});
        co_return;
    }
    const FileSending::File file{.path = choice->files.first(), .shouldCompress = choice->shouldCompress && !sendOriginal,
                                 .caption = choice->caption, .sendAsFile = sendOriginal, .precompressedPath = smaller};
    co_await m_files.uploadFile(file);
}

QCoro::Task<> FilePicking::sendFile(QString path, QDateTime pickedAt)
{
    const Turn life = m_files.life();
    const std::optional<SendChoice> choice = co_await m_previews.showFile(path);
    if (!choice || !life.isCurrent())
        co_return;
    const QList<FileSending::File> files{{.path = path, .caption = choice->caption, .sendAsFile = true}};
    co_await m_files.uploadFiles(files, pickedAt);
}

QCoro::Task<> FilePicking::sendSeveral(QStringList paths, bool sendOriginal)
{
    const Turn life = m_files.life();
    const QDateTime pickedAt = Clock::current().now();
    QStringList media;
    for (const QString &path : paths) {
        if (FileSending::isImageFile(path) || FileSending::isVideoFile(path)) {
            media.append(path);
            continue;
        }
        co_await sendFile(path, pickedAt);
        if (!life.isCurrent())
            co_return;
    }
    if (media.isEmpty())
        co_return;
    const std::optional<SendChoice> choice = co_await m_previews.showMedia(media, sendOriginal);
    if (!choice || !life.isCurrent())
        co_return;

    const bool isAlbum = choice->isGrouped && choice->files.size() > 1;
    const QString album = isAlbum ? QString::number(Clock::current().now().toMSecsSinceEpoch()) : QString();
    QList<FileSending::File> files;
    for (const QString &path : choice->files) {
        files.append({.path = path, .shouldCompress = choice->shouldCompress && !sendOriginal && FileSending::isImageFile(path),
                      .caption = files.isEmpty() ? choice->caption : EncodedText(), .mediaGroupId = album, .sendAsFile = sendOriginal});
    }
    co_await m_files.uploadFiles(files, pickedAt);
}
