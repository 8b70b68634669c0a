/*
 * Runs previews from reading the files to the user's answer. The files are read on a worker
 * thread, then a SendPreview is made, put among the open ones and shown as a popup, and the
 * coroutine waits for its choice. Without a choice the caption goes back to the composer. close()
 * ends the current life, so that a reading under way opens nothing more, and cancels what is open;
 * takeOpen() cancels only the one in front and hands its files on.
 */
#include "send_previews.h"

#include "screens/chat/composer/composer.h"
#include "screens/media/editor/photo_editing.h"
#include "send_preview.h"
#include "texts/interface_text.h"
#include "utils/plural.h"
#include "utils/size_text.h"
#include "widgets/pages/navigator.h"

#include <QFileInfo>
#include <QtConcurrent>

#include <qcorofuture.h>

using namespace Qt::StringLiterals;

namespace {

using Files = QList<PreviewedFile>;

Files readFiles(const QStringList &paths, FileSign (*sign)(const QString &))
{
    Files files;
    for (const QString &path : paths) {
        PreviewedFile file = PreviewedFile::read(path);
        file.sign = sign(file.name);
        files.append(file);
    }
    return files;
}

struct MediumFiles
{
    PreviewedFile file;
    qint64 compressedBytes = -1;
};

MediumFiles readMedium(const QString &path, const QString &compressedPath)
{
    return {PreviewedFile::read(path, compressedPath), compressedPath.isEmpty() ? -1 : QFileInfo(compressedPath).size()};
}

} // namespace

SendPreviews::SendPreviews(Navigator &navigator, Composer &composer, const QString &folder, QObject *parent)
    : QObject(parent), m_navigator(navigator), m_composer(composer), m_folder(folder)
{
}

SendPreviews::Choice SendPreviews::showMedium(Medium medium)
{
    const Turn life = m_life.current();
    const QFuture<MediumFiles> reading = QtConcurrent::run(readMedium, medium.path, medium.compressedPath);
    const MediumFiles found = co_await reading;
    if (!life.isCurrent())
        co_return std::nullopt;
    // Borrowed only now, when a preview is sure to follow: show() is what gives the text back, so
    // a return between the two would lose it.
    const EncodedText caption = m_composer.lendText();
    auto *preview = new SendPreview({found.file}, !medium.goesAsFile, caption);
    preview->goesAsFiles = medium.goesAsFile;
    preview->summary = mediumSummary(found.file.bytes, found.compressedBytes, medium.goesAsFile);
    connect(preview, &SendPreview::editWanted, this, [=, this, goesAsFile = medium.goesAsFile] { edit(preview, goesAsFile); });
    co_return co_await show(u"DesktopMediaPreviewDialog"_s, preview);
}

QCoro::Task<> SendPreviews::edit(QPointer<SendPreview> preview, bool goesAsFile)
{
    // picturePath and not path: where the image itself can't be opened, this is the copy that
    // could be.
    const PhotoToEdit photo{preview->file().picturePath, m_folder, u"kolta_chat_edited_"_s};
    const PhotoEditing *editing = PhotoEditing::show(m_navigator, u"PhotoEditor"_s, photo, koltaPhotoEditorConfigs());
    // The editor was opened from the dialog and has to go before it, which `ending` allows as it
    // is emitted before `over`.
    connect(preview, &SendPreview::ending, editing, &PhotoEditing::cancel);
    const Deferred<QString> result = editing->result;
    const QString path = co_await result;
    if (path.isNull())
        co_return;
    const QFuture<PreviewedFile> reading = QtConcurrent::run(PreviewedFile::read, path, QString());
    const PreviewedFile picture = co_await reading;
    // The preview may have been deleted during either wait; the edited picture is then not used.
    if (preview)
        preview->showEdited(picture, editedSummary(picture.bytes, goesAsFile));
}

SendPreviews::Choice SendPreviews::showMedia(QStringList paths, bool goesAsFiles)
{
    return showAll(u"MultiMediaPreviewDialog"_s, paths, FileSign::inList, {.canCompress = true, .goesAsFiles = goesAsFiles});
}

SendPreviews::Choice SendPreviews::showFile(QString path)
{
    return showAll(u"FilePreviewDialog"_s, {path}, FileSign::ofDocument, {});
}

SendPreviews::Choice SendPreviews::showFiles(QStringList paths)
{
    return showAll(u"DropPreviewDialog"_s, paths, FileSign::inList, {.canCompress = true});
}

SendPreviews::Choice SendPreviews::showAll(QString dialog, QStringList paths, FileSign (*sign)(const QString &), Way way)
{
    const Turn life = m_life.current();
    const QFuture<Files> reading = QtConcurrent::run(readFiles, paths, sign);
    const Files files = co_await reading;
    if (!life.isCurrent())
        co_return std::nullopt;
    auto *preview = new SendPreview(files, way.canCompress);
    preview->goesAsFiles = way.goesAsFiles;
    preview->summary = filesSummary(preview->files()->count(), preview->files()->bytes());
    co_return co_await show(dialog, preview);
}

SendPreviews::Choice SendPreviews::show(QString dialog, SendPreview *preview)
{
    preview->setParent(&m_navigator);       // its dialog may go after the chat
    m_open.removeAll(nullptr);
    m_open.append(preview);
    // The coroutine awaits its own copy, as the preview may be deleted before it goes on; `shown`
    // tells whether it was.
    const auto answer = preview->choice;
    const QPointer<SendPreview> shown(preview);
    m_navigator.showPopup(dialog, {{u"preview"_s, QVariant::fromValue(preview)}});
    // Only after the preview is in m_open: FileDrop lets the next drop in on this signal, and that
    // one looks there for files to join.
    emit opened(preview->files()->paths());
    const std::optional<SendChoice> choice = co_await answer;
    if (!choice && shown)
        m_composer.takeBackText(shown->caption());      // also what was written only here
    co_return choice;
}

SendPreviews::Taken SendPreviews::takeOpen()
{
    // An answered preview can live on until its dialog releases it, and its files must not be
    // taken a second time.
    m_open.removeIf([](const QPointer<SendPreview> &preview) { return !preview || preview->isOver(); });
    if (m_open.isEmpty())
        return {};
    const QPointer<SendPreview> preview = m_open.takeLast();
    const Taken taken{preview->files()->paths(), preview->isCompressing(), preview->goesAsFiles};
    preview->cancel();
    return taken;
}

bool SendPreviews::areOpen() const
{
    return std::any_of(m_open.begin(), m_open.end(), [](const QPointer<SendPreview> &preview) { return bool(preview); });
}

void SendPreviews::close()
{
    m_life.next();
    // The list is emptied first, as cancel() may set off code that changes m_open while this loop
    // runs.
    for (const QPointer<SendPreview> &preview : std::exchange(m_open, {})) {
        if (preview)
            preview->cancel();
    }
}

QString mediumSummary(qint64 bytes, qint64 compressedBytes, bool goesAsFile)
{
    if (bytes < 0)
        return {};
    const QString size = size_text::russian(bytes);
    if (goesAsFile)
        return fixedText<"asFileUncompressed">().arg(size);
    // A copy that is missing, empty or no smaller isn't mentioned: 5000000 bytes with a copy of
    // 1200000 show both sizes, with one of 6000000 just the first.
    const bool isSmaller = compressedBytes > 0 && compressedBytes < bytes;
    return isSmaller ? fixedText<"sizeAfterCompression">().arg(size_text::russian(compressedBytes), size) : size;
}

QString editedSummary(qint64 bytes, bool goesAsFile)
{
    return goesAsFile ? mediumSummary(bytes, -1, true) : fixedText<"editedSize">().arg(size_text::russian(bytes));
}

QString filesSummary(qint64 number, qint64 bytes)
{
    // The text must hold three forms parted by single spaces, since three are read by index.
    const QStringList forms = fixedText<"fileForms">().split(u' ');
    const QString count = QString::number(number) + u' ' + russianPlural(number, forms[0], forms[1], forms[2]);
    // A sum of 0 means empty files or ones that can't be counted, and the size is left out.
    return bytes > 0 ? count + u" · "_s + size_text::russian(bytes) : count;
}
