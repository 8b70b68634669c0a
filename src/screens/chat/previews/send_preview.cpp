/*
 * Holds the state of one preview until it is answered, once, by send() or cancel(). Removing the
 * last file cancels it too, and so does the destructor, so whoever waits for `choice` is not left
 * without an answer.
 */
#include "send_preview.h"

#include <QGuiApplication>
#include <QInputMethod>

SendPreview::SendPreview(const QList<PreviewedFile> &files, bool isCompressing, const EncodedText &caption)
    : m_files(files), m_caption(tokensFromEntities(caption.text, caption.entities)), m_knownEmoji(emojiOf(caption.entities)),
      m_isCompressing(isCompressing)
{
    connect(&m_files, &PreviewedFiles::countChanged, this, [this] {
        if (m_files.count() == 0)
            cancel();
    });
}

void SendPreview::setCompressing(bool compressing)
{
    if (std::exchange(m_isCompressing, compressing) == compressing)
        return;
    // Switching compressing off also drops the grouping, and switching it on again does not bring
    // that back.
    m_isGrouping = m_isGrouping && compressing;
    emit wayChanged();
}

void SendPreview::setGrouping(bool grouping)
{
    if (!m_isCompressing || std::exchange(m_isGrouping, grouping) == grouping)
        return;
    emit wayChanged();
}

void SendPreview::showEdited(const PreviewedFile &picture, const QString &newSummary)
{
    m_files.replaceFirst(picture);
    summary = newSummary;
    // With compressing on, FileDrop would send the smaller copy of the unedited picture.
    setCompressing(false);
    emit edited();
}

void SendPreview::send()
{
    QGuiApplication::inputMethod()->commit();       // the last word may still be in the making
    answer(SendChoice{m_files.paths(), caption(), m_isCompressing, isGrouping()});
}

void SendPreview::answer(const std::optional<SendChoice> &answer)
{
    // Set before the signals, so that a receiver that calls cancel() in turn changes nothing.
    if (std::exchange(m_isOver, true))
        return;
    emit ending();
    emit over();                            // first: the keyboard is the chat's again before the files go there
    choice.resolve(answer);
}
