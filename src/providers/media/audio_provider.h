#pragma once

#include "audio_focus.h"
#include "models/attachment.h"
#include "platform/player/media_player.h"
#include "services/account/account_part.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <stop_token>

class ApiService;
class ChatProvider;
class MediaFileCache;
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
        qint64 messageId = 0;               // whose it is
    };

    struct Ports
    {
        ApiService &api;
        MediaFileCache &media;
        MediaPlayers &players;
        AudioFocus &focus;
    };
    AudioProvider(ChatProvider &chats, const NicknameProvider &nicknames, const Ports &ports);

    void play(const Item &item);                            // again: pauses, and goes on
    Q_INVOKABLE void toggle();
    Q_INVOKABLE void seek(qreal milliseconds);
    Q_INVOKABLE void stop();
    void pause();                                           // also what is only being fetched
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
    void failed(qint64 chatId);             // what was to be heard can't be

private:
    QCoro::Task<> begin(Item item);
    QCoro::Task<QString> pathOf(Attachment file);
    void open(std::chrono::milliseconds position);
    void leavePlayer();
    void sound();
    void fail(const QString &error);
    void follow();
    void goOn();
    std::optional<Item> next() const;
    void followChat();

    ChatProvider &m_chats;
    const NicknameProvider &m_nicknames;
    const Ports m_ports;
    std::optional<Item> m_item;
    std::shared_ptr<void> m_whole;          // keeps all that its chat has in memory: the next sound is among it
    QString m_path;
    std::optional<Trial> m_trial;
    std::unique_ptr<MediaPlayer> m_player;
    bool m_isFetching = false;
    bool m_isWanted = false;                // it is to sound, as soon as it can
    bool m_hasEnded = false;
    bool m_isListed = false;                // its chat; one can also listen in others
    std::stop_source m_stop;
    Timer m_leaving;
    Turns m_turns;
};
