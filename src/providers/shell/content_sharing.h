#pragma once

#include "models/account_scope.h"
#include "utils/clock.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QStringList>
#include <QUuid>

class AccountRegistry;
class ApiService;
class ChatProvider;
class MediaTools;

// What another program hands over to be sent on.
struct SharedContent
{
    QString text;                                           // null without one
    QStringList filePaths;
    // A second attempt to send it sends nothing twice, and completes the albums of the first.
    QUuid id = QUuid::createUuid();
    QDateTime since = Clock::current().now();

    bool operator==(const SharedContent &) const = default;
};

// Sends shared content to chats. It goes on when the screen that asked for it is closed.
class ContentSharing
{
public:
    ContentSharing(ChatProvider &chats, ApiService &api, const AccountRegistry &accounts, MediaTools &tools)
        : m_chats(chats), m_api(api), m_accounts(accounts), m_tools(tools) {}

    struct Result
    {
        QList<qint64> chatIds;                              // those that got it
        int fileCount = 0;                                  // in each of them
    };

    // These never fail. Files that are gone by now are left out. When the account's person signs out, nothing more is sent.
    QCoro::Task<Result> send(SharedContent content, QList<qint64> chatIds);     // as if the user had written there
    QCoro::Task<Result> sendAs(AccountScope account, SharedContent content, QList<qint64> chatIds);

private:
    struct File
    {
        QString path;
        QString name;
        QString type;
    };
    QCoro::Task<QList<File>> preparedFiles(QStringList paths);
    QCoro::Task<> sendTo(qint64 chatId, AccountScope account, Turn sender, SharedContent content, QList<File> files);

    ChatProvider &m_chats;
    ApiService &m_api;
    const AccountRegistry &m_accounts;
    MediaTools &m_tools;
    Turns m_life;
};
