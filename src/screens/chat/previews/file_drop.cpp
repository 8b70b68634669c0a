/*
 * Takes dropped files through a preview to the upload. A drop waits for the one before it, leaves
 * out folders and the like on a worker thread, joins what an open preview holds and shows it all
 * anew; the answer goes to FileSending. The pass in m_opening holds the next drop back until the
 * preview is open. Each coroutine checks after a wait that the life it began in is still current.
 */
#include "file_drop.h"

#include "l10n/texts.h"
#include "screens/chat/sending/file_sending.h"
#include "send_previews.h"
#include "services/media/media_tools.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"
#include "widgets/toast/app_toast.h"

#include <QFileInfo>
#include <QtConcurrent>

#include <qcorofuture.h>

using namespace Qt::StringLiterals;

// Without folders, and without pipes and the like, which may never be read to their end. What is gone is told of later.
static QStringList ordinaryFiles(QStringList paths)
{
    paths.removeIf([](const QString &path) {
        const QFileInfo info(path);
        return info.exists() && !info.isFile();
    });
    return paths;
}

FileDrop::FileDrop(FileSending &files, SendPreviews &previews, MediaTools &tools, AppToast &toast, const Texts &texts, QObject *parent)
    : QObject(parent), m_files(files), m_previews(previews), m_tools(tools), m_toast(toast), m_texts(texts)
{
    // The pass is given back only now, when the preview already stands among the open ones, so
    // that the next drop finds it in takeOpen(). Given back earlier, two quick drops could open
    // two previews.
    connect(&previews, &SendPreviews::opened, this, [this] { m_opening.reset(); });
}

// A picture that is dragged out of a web page is no file here.
bool FileDrop::enter(const QList<QUrl> &addresses)
{
    if (std::none_of(addresses.begin(), addresses.end(), [](const QUrl &address) { return address.isLocalFile(); }))
        return false;
    DebugLogService::chat(u"drop: entered"_s);
    return true;
}

void FileDrop::drop(const QList<QUrl> &addresses)
{
    QStringList paths;
    for (const QUrl &address : addresses) {
        if (address.isLocalFile())
            paths.append(address.toLocalFile());
    }
    drop(paths);
}

void FileDrop::drop(QStringList paths)
{
    DebugLogService::chat(u"drop: done, files=%1: "_s.arg(paths.size()) + paths.join("; "_L1));
    if (!paths.isEmpty())
        inBackground(show(paths));
}

QCoro::Task<> FileDrop::show(QStringList paths)
{
    const Turn life = m_files.life();
    Turnstile::Pass place = co_await m_drops.enter();       // when the files before are to be seen, which these join
    if (!life.isCurrent())
        co_return;
    const QFuture<QStringList> reading = QtConcurrent::run(ordinaryFiles, paths);
    const QStringList files = co_await reading;
    if (!life.isCurrent())
        co_return;
    // Of 3 dropped paths with 1 folder among them 2 are left: the user is told, and those 2 still
    // go on.
    if (files.size() < paths.size())
        m_toast.show(m_texts.get<"onlyFilesSent">(), {.isError = true});
    if (files.isEmpty())
        co_return;
    const QStringList all = takeOpen() + files;
    // Tells later whether the pass still exists, without holding it. It is taken before the move,
    // which leaves `place` empty.
    const std::weak_ptr<void> own = place;
    m_opening = std::move(place);
    if (all.size() == 1 && (FileSending::isImageFile(all[0]) || FileSending::isVideoFile(all[0])))
        co_await showMedium(all[0]);
    else
        co_await showFiles(all);
    // An expired pass means that the preview has opened. m_opening may by then hold the pass of a
    // later drop, which must keep it.
    if (life.isCurrent() && !own.expired())
        m_opening.reset();                                  // there was nothing to show
}

QStringList FileDrop::takeOpen()
{
    const SendPreviews::Taken taken = m_previews.takeOpen();
    if (taken.files.isEmpty())
        m_untouched.clear();
    // The joined preview starts with compressing on, so the choice made in the old one is kept for
    // each path. If a.jpg was uncompressed there and b.jpg is dropped now, a.jpg is stored with
    // false: it goes uncompressed but not as a document, while b.jpg is compressed.
    if (!taken.shouldCompress || taken.goAsFiles) {
        for (const QString &path : taken.files)
            m_untouched.insert(path, taken.goAsFiles);
    }
    return taken.files;
}

QCoro::Task<QString> FileDrop::compress(QString path)
{
    const Turn life = m_files.life();
    // A count and not a flag, as calls may overlap: isPreparing() holds until the last one is
    // done.
    ++m_preparing;
    emit preparingChanged();
    const QString smaller = co_await m_tools.compressImage(path);
    if (life.isCurrent()) {
        --m_preparing;
        emit preparingChanged();
    }
    co_return smaller;
}

QCoro::Task<> FileDrop::showMedium(QString path)
{
    const Turn life = m_files.life();
    const bool isImage = FileSending::isImageFile(path);
    QString smaller;
    if (isImage)
        smaller = co_await compress(path);
    if (!life.isCurrent())
        co_return;
    const SendPreviews::Medium medium{.path = path, .compressedPath = smaller};
    const std::optional<SendChoice> choice = co_await m_previews.showMedium(medium);
    if (!choice || !life.isCurrent())
        co_return;
    // Without a smaller copy the picture goes as it is. Its path then comes from the answer, since
    // editing may have put another picture in place of `path`. A video is left for the upload to
    // compress.
    const bool sendsCopy = choice->shouldCompress && !smaller.isEmpty();
    const FileSending::File file{.path = sendsCopy ? smaller : choice->files.first(), .shouldCompress = choice->shouldCompress && !isImage,
                                 .caption = choice->caption};
    co_await m_files.uploadFile(file);
}

QCoro::Task<> FileDrop::showFiles(QStringList paths)
{
    const Turn life = m_files.life();
    const std::optional<SendChoice> choice = co_await m_previews.showFiles(paths);
    if (!choice || !life.isCurrent())
        co_return;
    QList<FileSending::File> files;
    for (const QString &path : choice->files) {
        files.append({.path = path, .shouldCompress = FileSending::isImageFile(path) && !m_untouched.contains(path),
                      .type = FileSending::isVideoFile(path) ? u"video"_s : QString(), .sendAsFile = m_untouched.value(path)});
    }
    co_await m_files.uploadFiles(files);
}
