#include "post_copier.h"

#include "post_content.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/chat/uploads/media_uploads.h"
#include "services/media/file_downloads.h"

#include <QFileInfo>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

namespace {

QString nameOf(qint64 postId, qsizetype position, const NewsMedia &media)
{
    return u"news_%1_%2.%3"_s.arg(postId).arg(position).arg(media.isVideo() ? u"mp4"_s : u"jpg"_s);
}

// Never the same twice, so that copies begun at once share no file and no album.
qint64 stamp()
{
    static qint64 last = 0;
    return last = std::max(last + 1, Clock::current().now().toMSecsSinceEpoch());
}

} // namespace

PostCopier::PostCopier(ChatProvider &chats, FileDownloads &downloads, const QString &temporaryFolder)
    : m_chats(chats), m_downloads(downloads), m_folder(temporaryFolder)
{
}

QCoro::Task<PostCopier::Outcome> PostCopier::copyPostToChat(NewsPost post, qint64 chatId)
{
    const Turn account = m_account.current();
    const QString text = stripHtml(post.text);
    const QList<NewsMedia> media = shownMedia(post);
    ++m_fetching;
    const QList<Downloaded> files = co_await downloadAll(post.id, media);
    if (!account.isCurrent())
        co_return Outcome::dropped;
    --m_fetching;
    if (!files.isEmpty()) {
        handOver(post.id, files, text, chatId);
    } else if (!text.isEmpty()) {
        const TextSender::Options plain;
        co_await m_chats.sender().sendMessage(chatId, text, plain);
    }
    co_return files.isEmpty() && !media.isEmpty() ? Outcome::withoutMedia : Outcome::sent;
}

QCoro::Task<QList<PostCopier::Downloaded>> PostCopier::downloadAll(qint64 postId, QList<NewsMedia> media)
{
    std::vector<QCoro::Task<QString>> downloads;
    for (qsizetype i = 0; i < media.size(); ++i)
        downloads.push_back(downloadToTemp(media[i].url, nameOf(postId, i, media[i])));
    QList<Downloaded> files;
    for (qsizetype i = 0; i < media.size(); ++i) {
        const QString path = co_await downloads[size_t(i)];
        if (!path.isNull())
            files.append({media[i], path});
    }
    co_return files;
}

QCoro::Task<QString> PostCopier::downloadToTemp(QString address, QString name)
{
    std::stop_source stop;
    const auto giveUp = [stop] { std::stop_source(stop).request_stop(); };
    const std::stop_callback withAccount(m_stop.get_token(), giveUp);
    Timer limit;
    limit.start(30s, giveUp);
    const FileRequest request{.url = address, .path = m_folder + u"/news_copy_%1_"_s.arg(stamp()) + name, .stop = stop.get_token()};
    try {
        co_await m_downloads.fetch(request);
        co_return request.path;
    } catch (const std::exception &error) {
        qWarning("[news copy] download failed for %s: %s", qUtf8Printable(address), error.what());
    }
    co_return QString();
}

void PostCopier::handOver(qint64 postId, const QList<Downloaded> &files, const QString &text, qint64 chatId)
{
    const QString album = files.size() > 1 ? QString::number(stamp()) : QString();      // the service takes digits only
    for (qsizetype i = 0; i < files.size(); ++i) {
        const auto &[media, path] = files[i];
        const QString usualType = media.isVideo() ? u"video/mp4"_s : u"image/jpeg"_s;
        m_chats.uploads().sendMediaInBubble({
            .chatId = chatId,
            .filePath = path,
            .attachmentType = media.isVideo() ? u"video"_s : u"image"_s,
            .fileSize = QFileInfo(path).size(),
            .fileName = nameOf(postId, i, media),
            .width = media.width,
            .height = media.height,
            .text = i == 0 && !text.isEmpty() ? text : QString(),
            .mediaGroupId = album,
            .mimeType = media.mimeType.isEmpty() ? usualType : media.mimeType,
        });
    }
}

void PostCopier::forgetAccount()
{
    m_account.next();
    m_fetching = 0;
    std::exchange(m_stop, std::stop_source()).request_stop();
}
