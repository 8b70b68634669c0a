#pragma once

#include "providers/chat/chat_table.h"
#include "screens/home/home_services.h"

#include <QQmlParserStatus>

class Texts;

// What a part of an open chat's screen knows of the chat, kept up to date.
class ChatFollower : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ANONYMOUS
    Q_PROPERTY(qint64 chatId MEMBER m_chatId WRITE setChatId NOTIFY chatIdChanged)
    Q_PROPERTY(ChatPtr record MEMBER m_record WRITE setRecord NOTIFY chatIdChanged)     // as the chat was opened

public:
    void setChatId(qint64 chatId);
    void setRecord(const ChatPtr &record);

    void classBegin() override;
    void componentComplete() override;

signals:
    void chatIdChanged();
    void changed();

protected:
    virtual void refresh() = 0;

    qint64 chatId() const { return m_chatId; }
    ChatPtr listed() const;                                 // null while the user hasn't got the chat
    ChatPtr record() const { return m_record; }             // null when nobody ever knew it
    HomeServices &services() const { return *m_services; }
    const Texts &texts() const { return *m_texts; }

private:
    void follow();

    HomeServices *m_services = nullptr;
    Texts *m_texts = nullptr;
    qint64 m_chatId = 0;
    ChatPtr m_record;
    bool m_isComplete = false;
};
