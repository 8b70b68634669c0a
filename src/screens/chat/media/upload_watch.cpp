/*
 * Follows the upload of one message and words its state. Other messages, another id or a change in
 * the messages lead to look(), which swaps the watched task. Whatever that task reports goes out
 * as changed(), and the texts are made anew from it at each call.
 */
#include "upload_watch.h"

#include "texts/interface_text.h"

using namespace Qt::StringLiterals;

void UploadWatch::setMessages(ConversationMessages *messages)
{
    if (messages == m_messages)
        return;
    if (m_messages)
        disconnect(m_messages, nullptr, this, nullptr);
    m_messages = messages;
    if (messages)
        connect(messages, &ConversationMessages::changed, this, &UploadWatch::look);
    emit messagesChanged();
    look();
}

void UploadWatch::setMessageId(qint64 id)
{
    if (std::exchange(m_messageId, id) == id)
        return;
    emit messageIdChanged();
    look();
}

void UploadWatch::look()
{
    UploadTask *task = m_messages ? m_messages->uploadOf(m_messageId) : nullptr;
    // Connecting to the same task again would send changed() twice for each step.
    if (task == m_task)
        return;
    if (m_task)
        disconnect(m_task, nullptr, this, nullptr);
    m_task = task;
    if (task) {
        connect(task, &UploadTask::progressChanged, this, &UploadWatch::changed);
        connect(task, &UploadTask::phaseChanged, this, &UploadWatch::changed);
        // Qt clears m_task before this signal, so the getters already answer as without a task.
        connect(task, &QObject::destroyed, this, &UploadWatch::changed);
    }
    emit changed();
}

QString UploadWatch::text() const
{
    if (!m_task)
        return {};
    if (m_task->phase() == UploadTask::Compressing)
        return fixedText<"compressing">().arg(int(m_task->progress() * 100));
    const auto megabytes = [](qint64 bytes) { return QString::number(double(bytes) / (1 << 20), 'f', 1); };
    // An unknown or zero total falls through to the plain text. 1572864 of 3145728 bytes reads as
    // 1.5 of 3.0.
    if (m_task->uploadedBytes && m_task->totalBytes.value_or(0) >= 1)
        return fixedText<"uploadedOf">().arg(megabytes(*m_task->uploadedBytes), megabytes(*m_task->totalBytes));
    return fixedText<"uploading">();
}

QString UploadWatch::shortText() const
{
    if (isWaiting())
        return fixedText<"noNetworkYet">();
    if (m_task && m_task->phase() == UploadTask::Compressing)
        return u"…"_s;
    // Cut, not rounded: 0.996 gives 99%. Without a task it is 0%.
    return QString::number(int(progress() * 100)) + u'%';
}
