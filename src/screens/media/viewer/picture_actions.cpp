#include "picture_actions.h"

#include "l10n/texts.h"
#include "providers/media/attachment_files.h"
#include "providers/media/kept_files.h"
#include "providers/session_providers.h"
#include "widgets/engine/engine_object.h"

using namespace Qt::StringLiterals;

AttachmentFiles &PictureActions::files() const
{
    return engineObject<SessionProviders>(qmlEngine(this))->attachmentFiles;
}

const Texts &PictureActions::texts() const
{
    return *engineObject<Texts>(qmlEngine(this));
}

void PictureActions::set(bool &flag, bool value)
{
    if (std::exchange(flag, value) != value)
        emit changed();
}

// A name that is too long for its dialog gives way to one of the program's own.
static Attachment forSaving(const MediaTile &picture)
{
    constexpr int longestName = 60;
    Attachment file = picture.file;
    if (file.filename.size() > longestName)
        file.filename.clear();
    if (file.isVideo())
        file.filename = kept_files::nameFor(file, Clock::current().now());
    return file;
}

void PictureActions::save(const MediaTile &picture)
{
    if (!m_isSaving)
        saveNow(forSaving(picture));
}

void PictureActions::saveAll(const QVariantList &pictures)
{
    if (m_isSavingAll)
        return;
    QList<Attachment> files;
    for (const QVariant &picture : pictures)
        files.append(forSaving(picture.value<MediaTile>()));
    saveList(files);
}

void PictureActions::copy(const MediaTile &picture)
{
    if (!m_isCopying)
        copyNow(picture.file);
}

QCoro::Task<PictureActions::Result> PictureActions::saveOne(Attachment picture)
{
    AttachmentFiles &files = this->files();                      // it goes on when nobody looks any more
    const QString title = m_title;
    try {
        auto saving = picture.isVideo() ? files.saveSeen(picture, title) : files.save(picture, title);
        const bool isSaved = co_await saving;
        co_return isSaved ? Saved : Declined;
    } catch (const std::exception &error) {
        qWarning("Save image error: %s", error.what());
    }
    co_return Failed;
}

QCoro::Task<> PictureActions::saveNow(Attachment picture)
{
    const Turn life = m_life.current();
    set(m_isSaving, true);
    const Result result = co_await saveOne(picture);
    if (!life.isCurrent())
        co_return;
    set(m_isSaving, false);
    if (result == Saved)
        emit told(m_savedText, false);
    else if (result == Failed)
        emit told(texts().get<"couldNotSaveFile">(), true);
}

QCoro::Task<> PictureActions::saveList(QList<Attachment> pictures)
{
    const Turn life = m_life.current();
    set(m_isSavingAll, true);
    const AttachmentFiles::SavedFiles result = co_await files().saveAll(pictures, m_title);
    if (!life.isCurrent())
        co_return;
    set(m_isSavingAll, false);
    if (result.saved == pictures.size())
        emit told(u"%1 (%2)"_s.arg(m_savedText).arg(result.saved), false);
    else if (result.saved > 0)
        emit told(u"%1 / %2"_s.arg(result.saved).arg(pictures.size()), false);
    else if (result.failed > 0)
        emit told(texts().get<"couldNotSaveFile">(), true);
}

QCoro::Task<> PictureActions::copyNow(Attachment picture)
{
    const Turn life = m_life.current();
    set(m_isCopying, true);
    const QList<Attachment> pictures{picture};
    const AttachmentFiles::Copied copied = co_await files().copyPictures(pictures);
    if (!life.isCurrent())
        co_return;
    set(m_isCopying, false);
    if (copied == AttachmentFiles::Copied::tooLate)
        co_return;
    const bool isCopied = copied == AttachmentFiles::Copied::all;
    emit told(isCopied ? texts().get<"imageCopied">() : texts().get<"couldNotSaveFile">(), !isCopied);
}
