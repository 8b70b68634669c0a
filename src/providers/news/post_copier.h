#pragma once

#include "models/news_post.h"
#include "services/account/account_part.h"
#include "utils/turns.h"

#include <QCoroTask>

#include <stop_token>

class ChatProvider;
class FileDownloads;

// Sends a channel's post to a chat as the user's own messages. It goes on when the feed is closed.
class PostCopier : public AccountPart
{
public:
    PostCopier(ChatProvider &chats, FileDownloads &downloads, const QString &temporaryFolder);

    enum class Outcome {
        sent,                               // handed over, with those of its media that could be had
        withoutMedia,                       // none could: the text has gone alone
        dropped,                            // another account came meanwhile
    };
    QCoro::Task<Outcome> copyPostToChat(NewsPost post, qint64 chatId);

    AccountHold accountHold() const override { return m_fetching > 0 ? AccountHold::sending : AccountHold::none; }
    void forgetAccount() override;

private:
    struct Downloaded
    {
        NewsMedia media;
        QString path;
    };

    QCoro::Task<QList<Downloaded>> downloadAll(qint64 postId, QList<NewsMedia> media);
    QCoro::Task<QString> downloadToTemp(QString address, QString name);         // null when it can't be had
    void handOver(qint64 postId, const QList<Downloaded> &files, const QString &text, qint64 chatId);

    ChatProvider &m_chats;
    FileDownloads &m_downloads;
    const QString m_folder;
    std::stop_source m_stop;
    int m_fetching = 0;
    Turns m_account;
};
