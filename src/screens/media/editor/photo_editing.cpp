/*
 * Holds the state of one photo's editing, from opening the file to handing over the path of the
 * saved one. change() shows an edit, keep() makes a step of it, and drop() goes back to the last
 * step. Opening, painting and saving run on other threads with copies of what they need; the
 * coroutines here wait for them and then look whether the editing is still going on. It ends once,
 * through end() or fail().
 */
#include "photo_editing.h"

#include "photo_filters.h"
#include "utils/new_file.h"
#include "widgets/pages/navigator.h"

#include <QtConcurrent>

#include <qcorofuture.h>

using namespace Qt::Literals::StringLiterals;

PhotoEditing::PhotoEditing(const PhotoToEdit &photo, const PhotoEditorConfigs &configs)
    : m_target(photo), m_configs(configs),
      m_painter(std::make_shared<PhotoPainter>(photo.path, configs.imageGeneration.bounds)), m_history({}, configs.historyLimit)
{
}

PhotoEditing *PhotoEditing::show(Navigator &navigator, const QString &dialog, const PhotoToEdit &photo,
                                 const PhotoEditorConfigs &configs)
{
    auto *editing = new PhotoEditing(photo, configs);
    editing->setParent(&navigator);             // its dialog may go after whoever asked for it
    navigator.showPopup(dialog, {{u"editing"_s, QVariant::fromValue(editing)}});
    QMetaObject::invokeMethod(editing, [editing] { editing->open(); }, Qt::QueuedConnection);      // the caller listens by then
    return editing;
}

QCoro::Task<> PhotoEditing::open()
{
    // Taken before the wait and asked after it: when the editing has ended meanwhile, the result
    // is dropped. The worker has its own share of the painter.
    const Turn life = m_life.current();
    const QFuture<QSize> opening = QtConcurrent::run([painter = m_painter] { return painter->open(); });
    const QSize size = co_await opening;
    if (!life.isCurrent())
        co_return;
    if (!size.isEmpty()) {
        m_photo = QRect({}, size);
        // The first history was only there so that current() had something to give. This one
        // starts with the whole photo, so no undo leads back to an empty frame.
        m_history = EditHistory({.frame = PhotoFrame::whole(size)}, m_configs.historyLimit);
        // Not change(), which does nothing before the state is Ready.
        take(m_history.current());
    }
    setState(size.isEmpty() ? Unreadable : Ready);
}

// What is to be seen

QCoro::Task<> PhotoEditing::paint()
{
    m_isStale = true;
    // One loop paints at a time. A call that comes meanwhile only leaves the mark, so five changes
    // during one painting lead to one more, with the last of them.
    if (m_photo.isEmpty() || std::exchange(m_isPainting, true))
        co_return;
    const Turn life = m_life.current();
    while (std::exchange(m_isStale, false)) {
        PhotoEdit edit = m_edit;
        // In the copy only: a tool that shows everything still finds the chosen part in the edit.
        if (m_showsAll)
            edit.frame.part = m_photo;
        const QFuture<PaintedPhoto> painting =
            QtConcurrent::run([painter = m_painter, edit, halvings = m_halvings] { return painter->paint(edit, halvings); });
        const PaintedPhoto photo = co_await painting;
        if (!life.isCurrent())
            co_return;
        emit painted(photo);
    }
    m_isPainting = false;
}

void PhotoEditing::setHalvings(int halvings)
{
    // The same number again would paint the same picture.
    if (std::exchange(m_halvings, halvings) != halvings)
        paint();
}

void PhotoEditing::loadFilterSamples(int side)
{
    paintSamples(side);
}

QCoro::Task<> PhotoEditing::paintSamples(int side)
{
    const Turn life = m_life.current();
    const QFuture<QList<QImage>> painting =
        QtConcurrent::run([painter = m_painter, edit = m_edit, side] { return painter->filterSamples(edit, side); });
    const QList<QImage> samples = co_await painting;
    if (!life.isCurrent())
        co_return;
    m_filterSamples.clear();
    for (const QImage &sample : samples)
        m_filterSamples.append(sample);
    emit samplesChanged();
}

// Steps

void PhotoEditing::take(const PhotoEdit &edit)
{
    m_edit = edit;
    emit changed();
    paint();
}

void PhotoEditing::change(const PhotoEdit &edit)
{
    // While saving, or before the photo is open, changes are ignored.
    if (m_state == Ready && edit != m_edit)
        take(edit);
}

void PhotoEditing::keep()
{
    m_history.add(m_edit);
    // The edit is the same as before, but whether it can be undone may not be.
    emit changed();
}

void PhotoEditing::drop()
{
    change(m_history.current());
}

void PhotoEditing::undo()
{
    if (m_state != Ready)
        return;
    m_history.undo();
    // If there was no step to go back to, this is the edit already shown, and nothing happens.
    change(m_history.current());
}

void PhotoEditing::redo()
{
    if (m_state != Ready)
        return;
    m_history.redo();
    change(m_history.current());
}

void PhotoEditing::beginTool(bool showsAll)
{
    m_history.beginTool();
    m_showsAll = showsAll;
    // Painted even if the edit is the same, as showsAll may have changed. What wasn't kept before
    // the tool began is gone.
    take(m_history.current());
}

void PhotoEditing::endTool(bool keepsSteps)
{
    m_history.endTool(keepsSteps);
    // Before take(), which starts to paint and reads this.
    m_showsAll = false;
    take(m_history.current());
}

// Colours

QVariantList PhotoEditing::tuning() const
{
    QVariantList amounts;
    for (const qreal amount : m_edit.tuning.amounts)
        amounts.append(amount);
    return amounts;
}

void PhotoEditing::tune(int kind, qreal amount)
{
    PhotoEdit edit = m_edit;
    edit.tuning.amounts.at(kind) = amount;
    // Only shown for now: it becomes a step when keep() follows.
    change(edit);
}

void PhotoEditing::setFilter(int filter)
{
    PhotoEdit edit = m_edit;
    edit.filter = filter;
    change(edit);
}

void PhotoEditing::setBlur(qreal blur)
{
    PhotoEdit edit = m_edit;
    edit.blur = blur;
    change(edit);
}

QStringList PhotoEditing::filterNames()
{
    return photo_filters::names();
}

// The end

void PhotoEditing::finish()
{
    if (m_state != Ready)
        return;
    // From here on the edit can't change, and a second call does nothing.
    setState(Saving);
    save();
}

QCoro::Task<> PhotoEditing::save()
{
    const Turn life = m_life.current();
    const int quality = m_configs.imageGeneration.quality;
    // The last kept step is what gets saved, not a change that is merely shown.
    const auto write = [painter = m_painter, edit = m_history.current(), target = m_target, quality] {
        // A failure leaves the worker as an empty path, which the code after the wait takes as not
        // saved.
        try {
            return newFile(target.folder, target.prefix, u".jpg"_s, painter->jpeg(edit, quality));
        } catch (const std::exception &failure) {
            qWarning("[PhotoEditor] can't save: %s", failure.what());
            return QString();
        }
    };
    const QFuture<QString> saving = QtConcurrent::run(write);
    const QString path = co_await saving;
    if (!life.isCurrent())
        co_return;
    if (!path.isEmpty()) {
        end(path);
        co_return;
    }
    setState(Ready);                            // nothing of the work is lost
    emit saveFailed();
}

void PhotoEditing::fail(const char *reason)
{
    if (isOverNow())
        result.fail(std::make_exception_ptr(std::runtime_error(reason)));
}

void PhotoEditing::end(const QString &path)
{
    if (isOverNow())
        result.resolve(path);
}

bool PhotoEditing::isOverNow()
{
    // The first to end it wins, so the result is set once, whatever end() or fail() is called with
    // later.
    if (std::exchange(m_isOver, true))
        return false;
    // Coroutines that still wait find their turn over and leave without a result.
    m_life.next();
    emit over();                                // first: the keyboard is the caller's again before it goes on
    return true;
}

void PhotoEditing::setState(State state)
{
    m_state = state;
    emit stateChanged();
}
