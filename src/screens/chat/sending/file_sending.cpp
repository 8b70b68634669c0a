#include "file_sending.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/uploads/media_uploads.h"
#include "providers/session_providers.h"
#include "screens/chat/composer/composer.h"
#include "services/media/image_compressor.h"
#include "services/media/media_tools.h"
#include "texts/interface_text.h"
#include "widgets/toast/app_toast.h"

using namespace Qt::StringLiterals;

namespace {

QString extensionOf(const QString &path)
{
    return path.section(u'.', -1).toLower();
}

QString kindOf(const QString &path, const QString &type)
{
    if (type == "sticker"_L1 || type == "file"_L1 || type == "audio"_L1)
        return type;
    if (ImageCompressor::isVideo(path))
        return u"video"_s;
    return ImageCompressor::isImage(path) ? u"image"_s : u"file"_s;
}

// The program's own copies have names that say nothing to anybody.
QString presentableName(const QString &path)
{
    const QString name = path.section(u'/', -1).section(u'\\', -1);
    const auto isPrefix = [&](QLatin1StringView prefix) { return name.startsWith(prefix); };
    const bool isOwn = isPrefix("image_picker_"_L1) || isPrefix("compressed_"_L1) || isPrefix("exif_fixed_"_L1);
    if (!isOwn || !name.contains(u'.'))
        return name;
    const QDateTime now = Clock::current().now().toLocalTime();
    const QString extension = extensionOf(name);
    return u"KOLTA_%1%2.%3"_s.arg(now.date().year()).arg(now.toString(u"MMdd_HHmmss"), extension == u"jpeg" ? u"jpg"_s : extension);
}

} // namespace

FileSending::FileSending(SessionProviders &providers, AppToast &toast, Composer &composer, qint64 chatId, QObject *parent)
    : QObject(parent), m_providers(providers), m_toast(toast), m_composer(composer), m_chatId(chatId)
{
}

bool FileSending::isImageFile(const QString &path)
{
    static const QSet<QString> extensions{"jpg", "jpeg", "png", "gif", "webp", "bmp", "heic", "heif"};
    return extensions.contains(extensionOf(path));
}

bool FileSending::isVideoFile(const QString &path)
{
    return FileFacts::isFilm(path);
}

QCoro::Task<> FileSending::uploadFile(File file)
{
    return uploadFiles({file});
}

QCoro::Task<> FileSending::uploadFiles(QList<File> files, QDateTime sentAt)
{
    const Turn life = m_life.current();
    const Batch sent{files, m_providers.chat.session().generation.current(), m_composer.lendReply(), sentAt};
    const auto batch = m_batches.insert(m_batches.end(), sent);
    std::vector<QCoro::Task<FileFacts>> readings;
    for (const File &file : files)
        readings.push_back(factsOf(file.path, m_filmSizes.value(file.path), m_places, m_providers.mediaTools));
    std::vector<FileFacts> known;
    for (QCoro::Task<FileFacts> &reading : readings)
        known.push_back(co_await reading);
    if (!life.isCurrent())
        co_return;
    Batch seen = *batch;
    m_batches.erase(batch);
    for (qsizetype i = 0; i < files.size() && life.isCurrent(); ++i)
        handOver(files[i], known[i], seen);
    if (life.isCurrent())
        m_composer.takeBackReply(seen.answered);            // none of them could be read
}

void FileSending::close()
{
    m_life.next();
    const QSignalBlocker silence(this);                     // nobody looks at this chat any more
    for (Batch &batch : std::exchange(m_batches, {}))
        for (const File &file : batch.files) {
            const QFileInfo info(file.path);
            if (batch.session.isCurrent() && info.isFile())
                handOver(file, {.size = info.size()}, batch);
        }
}

QCoro::Task<> FileSending::lookAhead(QStringList files)
{
    const Turn look = m_looks.next();
    m_filmSizes.clear();
    for (const QString &path : std::as_const(files)) {
        if (!isVideoFile(path))
            continue;
        const std::optional<QSize> size = co_await m_providers.mediaTools.probeDisplaySize(path);
        if (!look.isCurrent())
            co_return;
        m_filmSizes.insert(path, size.value_or(QSize()));
    }
}

QCoro::Task<FileFacts> FileSending::factsOf(QString path, QSize known, Turnstile &places, MediaTools &tools)
{
    const Turnstile::Pass place = co_await places.enter();
    if (known.isEmpty())
        co_return co_await FileFacts::of(path, tools);
    FileFacts facts = co_await FileFacts::of(path);
    facts.picture = known;
    co_return facts;
}

void FileSending::handOver(const File &file, const FileFacts &facts, Batch &batch)
{
    if (!facts.error.isNull()) {
        m_toast.show(fixedText<"uploadError">().arg(facts.error), {.isError = true});
        m_composer.takeBackText(file.caption);
        return;
    }
    const bool isAudio = file.type.isEmpty() && ImageCompressor::isAudio(file.path);       // is played, never a plain file
    const bool sendAsFile = file.sendAsFile && !isAudio;
    const QString type = isAudio ? u"audio"_s : sendAsFile ? u"file"_s : file.type;
    const MessagePtr replyTo = m_composer.latest(std::exchange(batch.answered, nullptr));
    const bool isSeen = !facts.picture.isEmpty();

    emit uploading();
    m_providers.chat.uploads().sendMediaInBubble({
        .chatId = m_chatId,
        .filePath = file.path,
        .attachmentType = kindOf(file.path, type),
        .fileSize = facts.size,
        .fileName = presentableName(file.path),
        .width = isSeen ? std::optional(facts.picture.width()) : std::nullopt,
        .height = isSeen ? std::optional(facts.picture.height()) : std::nullopt,
        .text = file.caption.text,
        .customEmoji = customEmojiJson(file.caption.entities),
        .mediaGroupId = file.mediaGroupId,
        .precompressedPath = file.precompressedPath,
        .replyTo = replyTo,
        .replyToId = replyTo ? std::optional(replyTo->id) : std::nullopt,
        .sendAsFile = sendAsFile,
        .shouldCompress = file.shouldCompress,
        .uploadType = type,
        .sentAt = batch.sentAt,
    });
    emit uploaded(file.caption.text);
}
