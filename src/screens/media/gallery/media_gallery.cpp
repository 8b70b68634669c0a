/*
 * Runs the gallery over the attachments of a chat: which one is seen, which film is loaded, and
 * what is done with them. show() opens the popup and waits until `closed` is resolved, by leave()
 * or by someone outside; in the latter case awaitClosing() asks the screen to finish. Actions go
 * through run(), one at a time. Deletions made elsewhere are first collected and taken out of the
 * list only by dropDeleted().
 */
#include "media_gallery.h"

#include "providers/chat/shared/shared_attachments.h"
#include "providers/media/attachment_files.h"
#include "providers/session_providers.h"
#include "screens/settings/errand.h"
#include "texts/interface_text.h"
#include "utils/time_text.h"
#include "widgets/engine/engine_object.h"
#include "widgets/pages/navigator.h"

using namespace Qt::StringLiterals;

QCoro::Task<> MediaGallery::show(QQmlEngine &engine, GalleryContent content)
{
    const Deferred<> closed = content.closed;
    engineObject<Navigator>(&engine)->showPopup(u"MediaGalleryViewer"_s, {{u"content"_s, QVariant::fromValue(content)}});
    co_await closed;
}

QString MediaGallery::dateText(const QDateTime &date, const QDateTime &now)
{
    const QDateTime local = date.toLocalTime();
    const int year = local.date().year(), month = local.date().month();
    // The months stand in one text with spaces between them, and section() counts from 0: March is
    // section 2.
    QString text = u"%1 %2"_s.arg(local.date().day()).arg(fixedText<"monthsOfDates">().section(u' ', month - 1, month - 1));
    // The year is shown only when it isn't the current one in local time.
    if (year != now.toLocalTime().date().year())
        text += u' ' + QString::number(year);
    return text + ", "_L1 + time_text::hourAndMinute(date);
}

void MediaGallery::setContent(const GalleryContent &content)
{
    m_content = content;
    m_index = content.initialIndex;
    emit contentChanged();
    if (content.source)
        connect(content.source.get(), &SharedAttachments::removed, this, &MediaGallery::noteDeleted);
    awaitClosing();
}

void MediaGallery::noteDeleted(const QList<qint64> &attachmentIds)
{
    // Collected, because more may be deleted before dropDeleted() is called. The list stays as it
    // is until then, and ids that aren't in it cause no signal.
    m_deleted.unite({attachmentIds.begin(), attachmentIds.end()});
    const QList<Attachment> &files = m_content.attachments;
    if (m_deleted.contains(current().id))
        emit finished();
    else if (std::any_of(files.begin(), files.end(), [this](const Attachment &file) { return m_deleted.contains(file.id); }))
        emit othersDeleted();
}

void MediaGallery::dropDeleted()
{
    QList<Attachment> &files = m_content.attachments;
    // Places shift when files go, so both are remembered by id and looked up afterwards: with the
    // fifth seen and two before it deleted, m_index goes from 4 to 2.
    const qint64 seen = current().id, film = files.value(m_filmIndex).id;
    files.removeIf([this](const Attachment &file) { return m_deleted.contains(file.id); });
    const auto placeOf = [&](qint64 id) {
        const auto found = std::find_if(files.begin(), files.end(), [id](const Attachment &file) { return file.id == id; });
        return found == files.end() ? -1 : int(found - files.begin());
    };
    // Becomes -1 if the seen one itself is gone, a case for which noteDeleted() emits finished()
    // instead.
    m_index = placeOf(seen);
    // Without a film the id above is that of an empty attachment and must not be looked up.
    m_filmIndex = m_filmIndex < 0 ? -1 : placeOf(film);
    emit contentChanged();
    emit turned();
}

QCoro::Task<> MediaGallery::awaitClosing()
{
    // Both are taken before the wait; afterwards the gallery isn't touched until `life` has been
    // asked.
    const Turn life = m_life.current();
    const Deferred<> closed = m_content.closed;
    co_await closed;
    if (life.isCurrent())
        emit finished();
}

QVariantList MediaGallery::media() const
{
    QVariantList media;
    for (const Attachment &file : m_content.attachments)
        media.append(QVariant::fromValue(MediaTile::of({}, file)));
    return media;
}

QString MediaGallery::place() const
{
    const qsizetype count = m_content.attachments.size();
    // Counts from 1: index 2 of 12 gives "3 / 12". A single file gets no text.
    return count > 1 ? u"%1 / %2"_s.arg(m_index + 1).arg(count) : QString();
}

QString MediaGallery::date() const
{
    const auto date = m_content.dateOf ? m_content.dateOf(current()) : std::nullopt;
    return date ? dateText(*date, Clock::current().now()) : QString();
}

void MediaGallery::turnTo(int index)
{
    m_index = index;
    const Attachment file = current();
    if (file.isVideo()) {
        // Stays set when a picture follows, so it can differ from m_index; the film then only
        // rests.
        m_filmIndex = index;
        m_film->watch(Film{file.fullUrl(), file.cacheKey(), file.size.value_or(0)}, {.isStreamed = false, .name = "MediaGallery"});
    } else {
        m_film->rest();
    }
    emit turned();
}

// What is done with the one that is seen

AttachmentFiles &MediaGallery::files() const
{
    return engineObject<SessionProviders>(qmlEngine(this))->attachmentFiles;
}

QCoro::Task<> MediaGallery::run(QCoro::Task<QString> (MediaGallery::*action)(Attachment))
{
    // A second action is dropped while one runs. The flag is set before the first wait, so two
    // quick calls can't both pass.
    if (std::exchange(m_isBusy, true))
        co_return;
    emit busyChanged();
    const Turn life = m_life.current();
    // Made while the gallery surely exists, because the outcome is still told after it has been
    // left.
    const Errand errand(qmlEngine(this));
    QString done, failure;
    try {
        // A copy, so that turning to another file meanwhile doesn't change what the action works
        // on.
        const Attachment file = current();
        done = co_await (this->*action)(file);
    } catch (const std::exception &error) {
        failure = QString::fromUtf8(error.what());
        qWarning("[MediaGallery] action failed: %s", error.what());
    }
    // After leave() the state of the gallery is left alone.
    if (life.isCurrent()) {
        m_isBusy = false;
        emit busyChanged();
    }
    // Null, not empty, means that there is nothing to say. An action answers it when it was not
    // carried out or needs no message.
    if (!failure.isNull())
        errand.complain(fixedText<"didNotWork">());
    else if (!done.isNull())
        errand.say(done);
}

// The tasks of QCoro start at once and run on when their handle is dropped, so these can be called
// from QML without waiting.
void MediaGallery::save() { run(&MediaGallery::saveNow); }
void MediaGallery::copy() { run(&MediaGallery::copyNow); }
void MediaGallery::share() { run(&MediaGallery::shareNow); }
void MediaGallery::remove() { run(&MediaGallery::removeNow); }

QCoro::Task<QString> MediaGallery::saveNow(Attachment file)
{
    const bool isSaved = co_await files().saveSeen(file, fixedText<"saveMedia">());
    co_return isSaved ? fixedText<"mediaSaved">() : QString();
}

QCoro::Task<QString> MediaGallery::copyNow(Attachment picture)
{
    const bool isCopied = co_await files().copySeen(picture);
    co_return isCopied ? fixedText<"mediaCopied">() : QString();
}

QCoro::Task<QString> MediaGallery::shareNow(Attachment file)
{
    // Lives in the coroutine until the sharing is over.
    const QList<Attachment> files{file};
    co_await this->files().shareSeen(files);
    co_return QString();
}

QCoro::Task<QString> MediaGallery::removeNow(Attachment file)
{
    const Turn life = m_life.current();
    const bool isDeleted = co_await m_content.onDelete(file);
    // The question may stay open for long, and the gallery may have been left by then.
    if (isDeleted && life.isCurrent())
        emit finished();
    co_return QString();
}

void MediaGallery::forward()
{
    // Needs onForward to be set, since calling an empty std::function throws; openInChat()
    // likewise needs onOpenInChat.
    if (!m_isBusy)
        m_content.onForward(current());
}

void MediaGallery::openInChat()
{
    if (!m_isBusy)
        m_content.onOpenInChat(current());
}

void MediaGallery::leave()
{
    // The turn has to end before `closed` is resolved. In the other order awaitClosing() could
    // wake up with its turn still current and emit finished() for a gallery that is already being
    // left.
    m_life.next();
    m_content.closed.resolve();
}
