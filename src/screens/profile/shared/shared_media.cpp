#include "shared_media.h"

#include "platform/file_dialogs.h"
#include "providers/chat/shared/shared_attachments.h"
#include "providers/media/attachment_files.h"
#include "providers/session_providers.h"
#include "screens/settings/errand.h"
#include "shared_media_actions.h"
#include "texts/interface_text.h"
#include "utils/background.h"

SharedMediaActions SharedMedia::actions() const
{
    return {qmlEngine(this), m_shared};
}

// A shorter list comes from a source that knows less so far: the grid doesn't shrink under the user's eyes.
void SharedMedia::follow()
{
    m_isInStep = m_shared->media().size() >= m_rows.rowCount();
    if (!m_isInStep)
        return;
    m_rows.setFiles(m_shared->media());
    if (m_selected.removeIf([this](qint64 id) { return m_rows.rowOf(id) < 0; }))
        emit selectionChanged();
}

void SharedMedia::followOlderMedia()
{
    if (m_isInStep)
        m_rows.append(m_shared->media().mid(m_rows.rowCount()));
    else
        follow();
}

void SharedMedia::forget(const QList<qint64> &attachmentIds)
{
    const QSet<qint64> gone(attachmentIds.begin(), attachmentIds.end());
    QList<Attachment> left = m_rows.files();
    left.removeIf([&gone](const Attachment &file) { return gone.contains(file.id); });
    m_rows.setFiles(left);
    m_selected -= gone;
    emit selectionChanged();
}

void SharedMedia::toggle(qint64 attachmentId)
{
    if (!m_selected.remove(attachmentId) && m_rows.rowOf(attachmentId) >= 0)
        m_selected.insert(attachmentId);
    emit selectionChanged();
}

void SharedMedia::clearSelection()
{
    m_selected.clear();
    emit selectionChanged();
}

void SharedMedia::open(qint64 attachmentId)
{
    const auto openInChat = [self = QPointer(this)](qint64 messageId) {
        if (self)
            emit self->messageWanted(messageId);
    };
    if (const int row = m_rows.rowOf(attachmentId); row >= 0)
        inBackground(actions().showGallery(m_rows.files(), row, openInChat));
}

// Paging

bool SharedMedia::isExhausted() const
{
    return m_shared->isFromServer() ? m_isListExhausted : m_isHistoryExhausted;
}

void SharedMedia::loadMore()
{
    if (m_shared && !m_isLoadingMore && !isExhausted())
        inBackground(loadOlder());
}

// The source may have to catch up with what the grid shows already.
QCoro::Task<> SharedMedia::loadOlder()
{
    const Turn life = m_life.current();
    const auto oldestOf = [](const QList<Attachment> &files) { return files.isEmpty() ? 0 : files.last().id; };
    m_isLoadingMore = true;
    do {
        bool &isAtEnd = m_shared->isFromServer() ? m_isListExhausted : m_isHistoryExhausted;
        const qint64 oldest = oldestOf(m_shared->media());
        const std::optional<QList<Attachment>> all = co_await m_shared->loadMoreMedia();
        if (!life.isCurrent())
            co_return;
        isAtEnd = !all || oldestOf(*all) == oldest;
    } while (!isExhausted() && m_shared->media().size() < m_rows.rowCount());
    m_isLoadingMore = false;
}

// What is done with those that are selected

void SharedMedia::save() { inBackground(run(&SharedMedia::saveNow)); }
void SharedMedia::forward() { inBackground(run(&SharedMedia::forwardNow)); }
void SharedMedia::share() { inBackground(run(&SharedMedia::shareNow)); }

QCoro::Task<> SharedMedia::run(Action action)
{
    if (m_selected.isEmpty() || std::exchange(m_isBusy, true))
        co_return;
    emit busyChanged();
    const Turn life = m_life.current();
    const Errand errand(qmlEngine(this));
    QList<Attachment> files = m_rows.files();
    files.removeIf([this](const Attachment &file) { return !m_selected.contains(file.id); });
    bool hasServed = false;
    try {
        hasServed = co_await (this->*action)(files);
    } catch (const std::exception &error) {
        qWarning("[SharedMediaGrid] action failed: %s", error.what());
        errand.complain(fixedText<"didNotWork">());
    }
    if (!life.isCurrent())
        co_return;
    m_isBusy = false;
    emit busyChanged();
    if (hasServed)
        clearSelection();
}

QCoro::Task<bool> SharedMedia::saveNow(QList<Attachment> files)
{
    const Errand errand(qmlEngine(this));
    AttachmentFiles &keeper = providers().attachmentFiles;
    const std::optional<QString> folder = co_await providers().dialogs.chooseFolder(fixedText<"whereToSaveMedia">());
    if (!folder)
        co_return false;
    for (const Attachment &file : std::as_const(files)) {
        if (!errand.counts())
            co_return false;
        co_await keeper.saveSeenInto(*folder, file);
    }
    errand.say(fixedText<"savedMediaCount">().arg(files.size()));
    co_return true;
}

QCoro::Task<bool> SharedMedia::forwardNow(QList<Attachment> files)
{
    const SharedMediaActions media = actions();
    co_return co_await media.forwardAttachments(files);     // which says why it can't
}

QCoro::Task<bool> SharedMedia::shareNow(QList<Attachment> files)
{
    co_await providers().attachmentFiles.shareSeen(files);
    co_return true;
}
