#include "picture_actions.h"

#include "l10n/texts.h"
#include "providers/media/attachment_files.h"
#include "providers/media/kept_files.h"
#include "providers/session_providers.h"
#include "screens/settings/errand.h"
#include "widgets/engine/engine_object.h"

using namespace Qt::StringLiterals;

// Is told in the viewer; once that has closed, over what is there then.
class PictureActions::Outcome
{
public:
    explicit Outcome(PictureActions &actions)
        : m_actions(&actions), m_errand(qmlEngine(&actions)), m_failure(m_errand.texts().get<"couldNotSaveFile">())
    {
    }

    void tell(const QString &text, bool isError = false) const
    {
        if (m_actions)
            emit m_actions->told(text, isError);
        else if (isError)
            m_errand.complain(text);
        else
            m_errand.say(text);
    }
    void tellFailure() const { tell(m_failure, true); }

private:
    const QPointer<PictureActions> m_actions;
    const Errand m_errand;
    const QString m_failure;
};

AttachmentFiles &PictureActions::files() const
{
    return engineObject<SessionProviders>(qmlEngine(this))->attachmentFiles;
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
    const Outcome outcome(*this);
    const Turn life = m_life.current();
    const QString saved = m_savedText;
    set(m_isSaving, true);
    const Result result = co_await saveOne(picture);
    if (life.isCurrent())
        set(m_isSaving, false);
    if (result == Saved)
        outcome.tell(saved);
    else if (result == Failed)
        outcome.tellFailure();
}

QCoro::Task<> PictureActions::saveList(QList<Attachment> pictures)
{
    const Outcome outcome(*this);
    const Turn life = m_life.current();
    const QString saved = m_savedText;
    set(m_isSavingAll, true);
    const AttachmentFiles::SavedFiles result = co_await files().saveAll(pictures, m_title);
    if (life.isCurrent())
        set(m_isSavingAll, false);
    if (result.saved == pictures.size())
        outcome.tell(u"%1 (%2)"_s.arg(saved).arg(result.saved));
    else if (result.saved > 0)
        outcome.tell(u"%1 / %2"_s.arg(result.saved).arg(pictures.size()));
    else if (result.failed > 0)
        outcome.tellFailure();
}

QCoro::Task<> PictureActions::copyNow(Attachment picture)
{
    const Outcome outcome(*this);
    const Turn life = m_life.current();
    const QString done = engineObject<Texts>(qmlEngine(this))->get<"imageCopied">();
    set(m_isCopying, true);
    const QList<Attachment> pictures{picture};
    const AttachmentFiles::Copied copied = co_await files().copyPictures(pictures);
    if (life.isCurrent())
        set(m_isCopying, false);
    if (copied == AttachmentFiles::Copied::all)
        outcome.tell(done);
    else if (copied == AttachmentFiles::Copied::none)
        outcome.tellFailure();
}
