#pragma once

#include "models/attachment.h"
#include "platform/player/media_player.h"
#include "services/account/account_part.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <stop_token>

class ChatProvider;
class FileDownloads;
class NicknameProvider;

// Plays one voice message or audio file at a time, whatever screen began it, and goes on with the next of its chat.
class AudioProvider : public QObject, public AccountPart
{
    Q_OBJECT
    Q_PROPERTY(qint64 attachmentId READ attachmentId NOTIFY changed)       // 0 = nothing is held
    Q_PROPERTY(qint64 chatId READ chatId NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(bool isPlaying READ isPlaying NOTIFY changed)
    Q_PROPERTY(bool isLoading READ isLoading NOTIFY changed)
    Q_PROPERTY(qreal position READ position NOTIFY changed)                // in milliseconds
    Q_PROPERTY(qreal duration READ duration NOTIFY changed)

public:
    struct Item
    {
        Attachment file;
        qint64 chatId = 0;
        QString senderName;
        QDateTime writtenAt;
    };

    AudioProvider(ChatProvider &chats, const NicknameProvider &nicknames, MediaPlayers &players, FileDownloads &downloads,
                  const QString &folder);
    ~AudioProvider() override;

    void play(const Item &item);                            // again: pauses, and goes on
    Q_INVOKABLE void toggle();
    Q_INVOKABLE void seek(qreal milliseconds);
    Q_INVOKABLE void stop();
    void forgetAccount() override { stop(); }

    const std::optional<Item> &item() const { return m_item; }
    qint64 attachmentId() const { return m_item ? m_item->file.id : 0; }
    qint64 chatId() const { return m_item ? m_item->chatId : 0; }
    QString title() const;
    bool isPlaying() const { return m_player && m_player->state().isPlaying && !m_player->state().hasEnded; }
    bool isLoading() const { return m_isFetching || (m_player && m_player->state().isBuffering); }
    qreal position() const { return m_player ? qreal(m_player->state().position.count()) : 0; }
    qreal duration() const;

signals:
    void changed();

private:
    QCoro::Task<> begin(Item item);
    void fail(const QString &error);
    void follow();
    void goOn();
    std::optional<Item> next() const;

    ChatProvider &m_chats;
    const NicknameProvider &m_nicknames;
    MediaPlayers &m_players;
    FileDownloads &m_downloads;
    const QString m_folder;
    std::optional<Item> m_item;
    std::unique_ptr<MediaPlayer> m_player;
    bool m_isFetching = false;
    bool m_hasEnded = false;
    std::stop_source m_stop;
    Timer m_leaving;
    Turns m_turns;
};
