#pragma once

#include "providers/chat/list/chat_table.h"
#include "providers/shell/content_sharing.h"
#include "services/account/account_prefs.h"

#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

class RecipientChoice;
class SessionProviders;

// Where shared content is to go: which of the machine's accounts sends it, and to which of its chats.
class ShareTargetChoice : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    Q_MOC_INCLUDE("screens/chat/recipients/recipient_choice.h")
    QML_ELEMENT
    Q_PROPERTY(SharedContent content MEMBER m_content NOTIFY contentChanged)
    Q_PROPERTY(QString summary READ summary NOTIFY contentChanged)
    Q_PROPERTY(QVariantList accounts READ accounts CONSTANT)        // as there were on opening; a single one is no choice
    Q_PROPERTY(int slot MEMBER m_slot NOTIFY slotChanged)           // of the chosen account
    Q_PROPERTY(bool isBusy READ isBusy NOTIFY busyChanged)          // nothing can be chosen

public:
    QString summary() const { return summaryOf(m_content); }
    QVariantList accounts() const;
    bool isBusy() const { return m_isSending || m_isLoading; }

    Q_INVOKABLE void offer(RecipientChoice *choice) const;
    Q_INVOKABLE void chooseAccount(int slot);                       // one with a PIN asks for it first
    Q_INVOKABLE void enter(int slot);                               // then it was right
    Q_INVOKABLE void send(RecipientChoice *choice);

    static QString summaryOf(const SharedContent &content);         // null without any

    void classBegin() override;
    void componentComplete() override {}

signals:
    void contentChanged();
    void slotChanged();
    void busyChanged();
    void chatsChanged();                                            // there is something else to offer

private:
    AccountPrefs preferencesOf(int slot) const;
    std::optional<AccountEntry> otherAccount() const;               // the chosen one, unless it is the active one
    void take(int slot);
    void setLoading(bool isLoading);
    QCoro::Task<> loadChats(AccountEntry account);
    QCoro::Task<> sendTo(QList<qint64> chatIds);
    void finish(const ContentSharing::Result &result, const std::optional<AccountEntry> &sender);
    void followChats();

    SessionProviders *m_providers = nullptr;
    SharedContent m_content;
    QList<AccountEntry> m_accounts;
    int m_slot = 0;
    QList<ChatPtr> m_otherChats;
    int m_page = 0;                                                 // the navigator's key of its own
    std::optional<qint64> m_chatBelow;                              // was open when this opened
    qsizetype m_chatCount = 0;                                      // of the active account, when they were last offered
    bool m_isSending = false;
    bool m_isLoading = false;
    Turns m_choices;
    Turns m_life;
};
