#pragma once

#include "providers/chat/list/chat_table.h"

#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

class SessionProviders;
class Texts;

// What a part of an open chat's screen knows of the chat, kept up to date.
class ChatFollower : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ANONYMOUS
    Q_PROPERTY(ChatPtr record READ record WRITE setRecord NOTIFY recordChanged)        // as the chat was opened
    Q_PROPERTY(qint64 chatId READ chatId NOTIFY recordChanged)

public:
    const ChatPtr &record() const { return m_record; }
    void setRecord(const ChatPtr &record);
    qint64 chatId() const { return m_record ? m_record->id : 0; }

    void classBegin() override;
    void componentComplete() override;

signals:
    void recordChanged();
    void changed();

protected:
    virtual void refresh() = 0;                             // there is a record

    ChatPtr listed() const;                                 // as it is now; null when the user hasn't got it
    SessionProviders &providers() const { return *m_providers; }
    const Texts &texts() const { return *m_texts; }

private:
    void follow();

    SessionProviders *m_providers = nullptr;
    Texts *m_texts = nullptr;
    ChatPtr m_record;
    bool m_isComplete = false;
};
