/*
 * Lets QML follow a message's upload by the message's id, without handling the task itself. The
 * two required properties decide which task is watched, and the read-only ones are computed from
 * it on demand. They share the signal changed(), so all of their bindings are read again together.
 */
#pragma once

#include "models/upload_task.h"
#include "screens/chat/bubble/conversation_messages.h"

// How far a message's file is on its way to the service.
class UploadWatch : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ConversationMessages *messages MEMBER m_messages WRITE setMessages NOTIFY messagesChanged REQUIRED)
    Q_PROPERTY(qint64 messageId MEMBER m_messageId WRITE setMessageId NOTIFY messageIdChanged REQUIRED)
    Q_PROPERTY(bool isUnderWay READ isUnderWay NOTIFY changed)          // not yet through, nor given up
    Q_PROPERTY(bool isUploading READ isUploading NOTIFY changed)
    Q_PROPERTY(bool hasFailed READ hasFailed NOTIFY changed)
    Q_PROPERTY(double progress READ progress NOTIFY changed)
    Q_PROPERTY(QString text READ text NOTIFY changed)
    Q_PROPERTY(QString shortText READ shortText NOTIFY changed)         // for a small place
    Q_PROPERTY(bool isWaiting READ isWaiting NOTIFY changed)            // for the network

public:
    using QObject::QObject;

    void setMessages(ConversationMessages *messages);
    void setMessageId(qint64 id);
    // Relies on the order of the phases in UploadTask: those before Completed count as under way.
    bool isUnderWay() const { return m_task && m_task->phase() < UploadTask::Completed; }
    bool isUploading() const { return m_task && m_task->phase() == UploadTask::Uploading; }
    bool hasFailed() const { return m_task && m_task->phase() == UploadTask::Failed; }
    // A fraction, which the texts multiply by 100; 0 without a task.
    double progress() const { return m_task ? m_task->progress() : 0; }
    QString text() const;
    QString shortText() const;
    bool isWaiting() const { return m_task && m_task->phase() == UploadTask::Waiting; }

signals:
    void messagesChanged();
    void messageIdChanged();
    void changed();

private:
    // Has to run after each change of m_messages or m_messageId, or the old task would stay
    // watched.
    void look();

    // Neither this nor the task is owned here. Each becomes null when its object goes, so it is
    // tested before use.
    QPointer<ConversationMessages> m_messages;
    qint64 m_messageId = 0;
    QPointer<UploadTask> m_task;
};
