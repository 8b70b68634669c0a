#pragma once

#include "card_look.h"
#include "screens/home/list/chat_actions.h"

#include <QQmlParserStatus>

// The card of another person: what it shows, and what the user does with them. What was begun goes on when it closes.
class PersonCard : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(CardSubject subject READ subject WRITE setSubject NOTIFY changed)    // given once
    Q_PROPERTY(CardLook look MEMBER m_look NOTIFY changed)
    Q_PROPERTY(ChatInQuestion chat READ chat NOTIFY changed)                        // for the questions about them
    Q_PROPERTY(bool isAdding MEMBER m_isAdding NOTIFY addingChanged)                // to the contacts
    Q_PROPERTY(bool isAdded MEMBER m_isAdded NOTIFY addingChanged)

public:
    using QObject::QObject;

    const CardSubject &subject() const { return m_subject; }
    void setSubject(const CardSubject &subject);
    ChatInQuestion chat() const;

    // The card stays
    Q_INVOKABLE void toggleMute();
    Q_INVOKABLE void addContact();
    Q_INVOKABLE void report(const QString &reason);

    // The card closes
    Q_INVOKABLE void write();
    Q_INVOKABLE void call(const QString &kind);             // "audio" or "video"
    Q_INVOKABLE void search();
    Q_INVOKABLE void showMessage(qint64 messageId);
    Q_INVOKABLE void clearHistory(bool forEveryone);
    Q_INVOKABLE void deleteChat(bool forEveryone);
    Q_INVOKABLE void toggleBlock();
    Q_INVOKABLE void removeContact();

    void classBegin() override;
    void componentComplete() override;

signals:
    void changed();
    void addingChanged();
    void finished();                                        // the card is to close

private:
    void refresh();
    void followRelation();
    QCoro::Task<> findBlocked();
    QCoro::Task<> refreshUser();
    QCoro::Task<> fetchStatusIfMissing();
    QCoro::Task<> askForContact();
    QCoro::Task<> sendReport(QString reason);
    QCoro::Task<> removeChat(bool forEveryone);
    QCoro::Task<> changeRelation(QCoro::Task<bool> request, QString refusal);

    SessionProviders *m_providers = nullptr;
    const Texts *m_texts = nullptr;
    CardSubject m_subject;
    User m_user;                                            // the service's record, once it has come
    std::optional<UserStatus> m_status;                     // asked for by the card itself
    QString m_chatsWord;                                    // of the relation, the last time
    CardLook m_look;
    bool m_isListed = false;                                // the chat
    bool m_isAdding = false;
    bool m_isAdded = false;
    Turns m_questions;                                      // for the service's record
    Turns m_life;
};
