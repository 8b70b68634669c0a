/*
 * Finds the caption under the pointer, or steps through them by key, and changes it by putting a
 * new one in its place in the list of marks. The chosen one is known by its index only, and what
 * the view shows of it is worked out anew from its place each time. A drag starts from the caption
 * as it was when pressed, shows each state through change(), and becomes one step when release()
 * keeps it. Writing is framed by take() and then write() or putBack().
 */
#include "photo_captions.h"

#include <QLineF>

#include <cmath>
#include <numbers>

namespace {

constexpr qreal emojiSize = 96;
constexpr qreal slack = 8;                      // around a small one, for the pointer

// Turned to the right and stretched, with that point where it is.
QTransform around(QPointF center, qreal degrees, qreal factor)
{
    // Each call acts before the ones above it: the centre goes to the origin, is stretched and
    // turned there, and then goes back.
    QTransform change;
    change.translate(center.x(), center.y());
    change.rotate(degrees);
    change.scale(factor, factor);
    return change.translate(-center.x(), -center.y());
}

} // namespace

PhotoCaptions::PhotoCaptions(QObject *parent) : PhotoTool(parent)
{
    connect(this, &PhotoTool::viewChanged, this, &PhotoCaptions::watch);
}

void PhotoCaptions::watch()
{
    if (!m_view)
        return;
    // Centre, size and angle are worked out through the view, so they change when it moves, even
    // if the caption doesn't.
    connect(m_view, &PhotoView::placeChanged, this, &PhotoCaptions::chosenChanged);
    connect(m_view, &PhotoView::edited, this, &PhotoCaptions::chosenChanged);
}

// What is chosen

std::shared_ptr<const Caption> PhotoCaptions::captionAt(int index) const
{
    // An index outside the list, such as -1, and a mark that is no caption both give null.
    return m_view && m_view->editing() ? std::dynamic_pointer_cast<const Caption>(editing().edit().marks.value(index)) : nullptr;
}

bool PhotoCaptions::isText() const
{
    const auto caption = chosen();
    return caption && !caption->words().isEmoji;
}

QPointF PhotoCaptions::center() const
{
    const auto caption = chosen();
    return caption ? ownToView(*caption).map(QPointF()) : QPointF();
}

QSizeF PhotoCaptions::size() const
{
    const auto caption = chosen();
    return caption ? caption->size() * lengthIn(ownToView(*caption)) : QSizeF();
}

qreal PhotoCaptions::angle() const
{
    const auto caption = chosen();
    if (!caption)
        return 0;
    const QTransform way = ownToView(*caption);
    // The first row of the matrix is where the caption's x axis points. With m11 = 0 and m12 = 1
    // it points down, which is 90 degrees to the right.
    return std::atan2(way.m12(), way.m11()) * 180 / std::numbers::pi;
}

void PhotoCaptions::choose(int index)
{
    m_chosen = index;
    m_markCount = editing().edit().marks.size();
    emit chosenChanged();
}

void PhotoCaptions::chooseNext()
{
    const int count = int(editing().edit().marks.size());
    for (int step = 1; step <= count; ++step) {
        // With none chosen this starts at 0, and after the last of three (2 + 1) % 3 leads back to
        // 0. The last round tries the chosen one itself.
        const int index = (std::max(-1, m_chosen) + step) % count;
        if (captionAt(index))
            return choose(index);
    }
}

void PhotoCaptions::leave()
{
    choose(-1);
}

void PhotoCaptions::checkChosen()
{
    // With another count the index may belong to another mark.
    if (m_chosen >= 0 && editing().edit().marks.size() != m_markCount)
        leave();
}

// What is written

CaptionWords PhotoCaptions::take()
{
    if (!isText())
        return {};
    const CaptionWords words = chosen()->words();
    PhotoEdit edit = editing().edit();
    // Not kept as a step, so the history still has the text and drop() can bring it back. m_chosen
    // stays, to fit again once it is back.
    edit.marks.removeAt(m_chosen);
    editing().change(edit);
    return words;
}

void PhotoCaptions::putBack()
{
    editing().drop();
}

void PhotoCaptions::write(const CaptionWords &words)
{
    // This must come first: while the text is off the photo, m_chosen may point to the mark that
    // followed it.
    putBack();
    const auto caption = isText() ? chosen() : nullptr;
    const bool isEmpty = words.text.trimmed().isEmpty();
    // A text that was emptied goes away, while an empty new one never gets onto the photo.
    if (caption && isEmpty)
        return remove();
    if (isEmpty)
        return;
    if (!caption)
        return put(words);
    replace(std::make_shared<Caption>(words, caption->place()));
    editing().keep();
}

void PhotoCaptions::putEmoji(const QString &emoji)
{
    CaptionWords words;
    words.text = QString(emoji).remove(QChar(0xFE0F));          // the font has keycaps and flags without it
    words.size = emojiSize;
    words.isEmoji = true;
    put(words);
}

void PhotoCaptions::put(const CaptionWords &words)
{
    // The middle of what can be seen of the photo, not of the whole photo, which may reach beyond
    // the view.
    const QPointF middle = (m_view->place() & m_view->boundingRect()).center();
    PhotoEdit edit = editing().edit();
    // Placed in the view first and then taken to the photo, so it appears upright and in its own
    // size however the photo is turned or enlarged.
    edit.marks.append(std::make_shared<Caption>(words, QTransform::fromTranslate(middle.x(), middle.y()) * m_view->toPhoto()));
    editing().change(edit);
    editing().keep();
    choose(int(edit.marks.size()) - 1);
}

void PhotoCaptions::replace(const std::shared_ptr<const Caption> &caption)
{
    PhotoEdit edit = editing().edit();
    edit.marks[m_chosen] = caption;
    editing().change(edit);
}

void PhotoCaptions::remove()
{
    if (!chosen())
        return;
    PhotoEdit edit = editing().edit();
    edit.marks.removeAt(m_chosen);
    // Before the change, so that whoever asks during it finds none chosen, and not the mark that
    // moved up to this index.
    m_chosen = -1;
    editing().change(edit);
    editing().keep();
}

// Moving

void PhotoCaptions::change(const QTransform &inView)
{
    // From the photo to the view, changed there, and back. It starts from m_before, so the moves
    // of one drag don't add up.
    const QTransform place = m_before->place() * m_view->fromPhoto() * inView * m_view->toPhoto();
    const QPointF middle = m_view->fromPhoto().map(place.map(QPointF()));
    const qreal letters = m_before->words().size * lengthIn(place * m_view->fromPhoto());
    // Otherwise the last good place stays: letters of 96 shrunk to 0.05 would be 4.8 high and are
    // refused.
    if (m_view->place().contains(middle) && letters > 6 && letters < 4000)          // it can't get lost
        replace(m_before->at(place));
}

void PhotoCaptions::changeOnce(const QTransform &inView)
{
    m_before = chosen();
    change(inView);
    editing().keep();
}

bool PhotoCaptions::press(QPointF place)
{
    const bool isOnPhoto = m_view->place().contains(place);         // else they are cut off
    // Backwards, so that where two overlap the later one is taken.
    for (int i = int(editing().edit().marks.size()) - 1; i >= 0; --i) {
        const auto caption = captionAt(i);
        if (!caption || !isOnPhoto)
            continue;
        const QTransform way = ownToView(*caption);
        const QPointF own = way.inverted().map(place);
        // Measured along the caption's own axes, so it holds for turned ones too. The slack is the
        // same in the view at any size: stretched to 2, it is 4 in own units.
        const QSizeF half = caption->size() / 2 + QSizeF(slack, slack) / lengthIn(way);
        if (std::abs(own.x()) > half.width() || std::abs(own.y()) > half.height())
            continue;
        m_isHeld = true;
        m_pressed = place;
        m_before = caption;
        choose(i);
        return true;
    }
    leave();
    return false;
}

void PhotoCaptions::move(QPointF place)
{
    if (m_isHeld && chosen())
        change(QTransform::fromTranslate(place.x() - m_pressed.x(), place.y() - m_pressed.y()));
}

void PhotoCaptions::release()
{
    m_isHeld = false;
    // If nothing was moved, the history ignores this, so a mere click is no step.
    editing().keep();
}

bool PhotoCaptions::abandon()
{
    if (!std::exchange(m_isHeld, false))
        return false;
    // Back to the last step that was kept, as the drag hasn't been kept yet.
    editing().drop();
    return true;
}

void PhotoCaptions::pressHandle(QPointF place)
{
    m_pressed = place;
    m_before = chosen();
}

void PhotoCaptions::moveHandle(QPointF place)
{
    if (!m_before || !chosen())
        return;
    // The middle as it was at the press, because the change is applied to m_before and not to what
    // is shown now.
    const QPointF middle = ownToView(*m_before).map(QPointF());
    const QLineF before(middle, m_pressed), now(middle, place);
    // QLineF counts angles to the left, hence before minus now: from the right (0) to below (270)
    // gives -270, the same as 90 to the right. From 50 to 100 away doubles the size. A line
    // without length has no direction and can't be divided by.
    if (before.length() > 0 && now.length() > 0)
        change(around(middle, before.angle() - now.angle(), now.length() / before.length()));
}

bool PhotoCaptions::pressKey(int key, int modifiers)
{
    if (key == Qt::Key_Space) {
        chooseNext();
        return hasChosen();
    }
    if (!hasChosen())
        return false;
    const QPointF step = stepOf(key, modifiers);
    const bool isFine = modifiers & Qt::ShiftModifier;
    if (!step.isNull())
        changeOnce(QTransform::fromTranslate(step.x(), step.y()));
    else if (key == Qt::Key_Plus || key == Qt::Key_Equal)
        changeOnce(around(center(), 0, 1.1));
    else if (key == Qt::Key_Minus)
        changeOnce(around(center(), 0, 1 / 1.1));
    else if (key == Qt::Key_PageUp || key == Qt::Key_PageDown)
        changeOnce(around(center(), (key == Qt::Key_PageUp ? -1 : 1) * (isFine ? 1 : 15), 1));
    else if (key == Qt::Key_Delete || key == Qt::Key_Backspace)
        remove();
    else if ((key == Qt::Key_Return || key == Qt::Key_Enter) && isText())
        emit textWanted();
    else
        return false;
    return true;
}
