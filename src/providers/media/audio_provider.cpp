#include "audio_provider.h"

#include "fetched_or_own.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "services/media/media_file_cache.h"
#include "services/transport/api_service.h"
#include "utils/debug_log_service.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static bool isSound(const Attachment &file) { return file.isVoice() || file.isAudio(); }

AudioProvider::AudioProvider(ChatProvider &chats, const NicknameProvider &nicknames, const Ports &ports)
    : m_chats(chats), m_nicknames(nicknames), m_ports(ports)
{
    connect(&chats, &ChatProvider::changed, this, &AudioProvider::followChat);
}

QString AudioProvider::title() const
{
    return !m_item || m_item->file.filename.isEmpty() ? u"Audio"_s : m_item->file.filename;
}

qreal AudioProvider::duration() const
{
    const auto played = m_player ? m_player->state().duration : 0ms;
    return played > 0ms ? qreal(played.count()) : m_item ? 1000.0 * m_item->file.duration.value_or(0) : 0;
}

void AudioProvider::play(const Item &item)
{
    const Attachment &file = item.file;
    const auto known = [](const QString &text) { return text.isEmpty() ? u"?"_s : text; };
    DebugLogService::audio(u"play() att=%1 type=%2 mime=%3 dur=%4 url=%5"_s.arg(
        QString::number(file.id), file.type, known(file.mimeType), file.duration ? QString::number(*file.duration) : u"?"_s, file.fullUrl()));
    if (attachmentId() == file.id) {
        DebugLogService::audio(isPlaying() ? u"pause"_s : u"play"_s);
        toggle();
        return;
    }
    begin(item);
}

void AudioProvider::followChat()
{
    const bool isListed = m_chats.list().getChat(chatId()) != nullptr;
    const bool isLeft = std::exchange(m_isListed, isListed) && !isListed;
    if (isLeft || (m_item && m_chats.messages().isGone(chatId(), m_item->messageId))) {     // its player has gone with it
        stop();
        return;
    }
    // An own message gets another attachment once it is sent; until then its attachment has the message's id.
    const auto sentId = attachmentId() < 0 ? m_chats.temps().realIdForTemp(attachmentId()) : std::nullopt;
    const MessagePtr sent = sentId ? m_chats.messages().findLoadedMessage(chatId(), *sentId) : nullptr;
    if (!sent || sent->attachments.isEmpty() || sent->attachments.first().id < 0)
        return;
    m_item->file = sent->attachments.first();
    m_item->messageId = sent->id;
    emit changed();
}

QCoro::Task<> AudioProvider::begin(Item item)
{
    stop();
    const Turn turn = m_turns.current();
    m_item = item;
    m_whole = m_chats.messages().hold(item.chatId);
    m_isListed = m_chats.list().getChat(item.chatId) != nullptr;
    m_isFetching = true;
    sound();
    emit changed();
    QString path;
    try {
        path = co_await pathOf(item.file);
    } catch (const std::exception &error) {
        if (turn.isCurrent())
            fail(QString::fromUtf8(error.what()));
        co_return;
    }
    if (!turn.isCurrent())
        co_return;
    m_isFetching = false;
    m_path = path;
    m_trial.emplace(path);
    open(0ms);
}

void AudioProvider::open(milliseconds position)
{
    leavePlayer();
    m_hasEnded = false;
    m_player = m_ports.players.create(MediaPlayers::Sound);
    connect(m_player.get(), &MediaPlayer::changed, this, &AudioProvider::follow);
    if (position > 0ms)
        m_player->seek(position);
    m_player->open(m_path);
    if (m_isWanted)
        m_player->play();
    emit changed();
}

void AudioProvider::leavePlayer()
{
    if (!m_player)
        return;
    disconnect(m_player.get(), nullptr, this, nullptr);
    m_player.release()->deleteLater();                      // this may be its own word
}

// What was heard once can be heard again without a network.
QCoro::Task<QString> AudioProvider::pathOf(Attachment file)
{
    if (const QString unsent = file.unsentFile(); !unsent.isNull())
        co_return unsent;
    const Turn turn = m_turns.current();
    const QString stored = co_await m_ports.media.findFile(file.cacheKey());
    if (!stored.isNull() || !turn.isCurrent())
        co_return stored;
    co_await m_ports.api.token();                           // from now on the headers know it
    if (!turn.isCurrent())
        co_return QString();
    MediaRequest request{.url = file.fullUrl(), .key = file.cacheKey(), .kind = DownloadKind::Media};
    request.headers = m_ports.api.mediaHeaders();
    request.stop = m_stop.get_token();
    co_return co_await fetchedOrOwn(m_ports.media.getFile(request), file);
}

void AudioProvider::sound()
{
    m_isWanted = true;
    m_ports.focus.take(*this, [this] { pause(); });
    if (m_player)
        m_player->play();
}

void AudioProvider::pause()
{
    m_isWanted = false;
    if (m_player)
        m_player->pause();
}

void AudioProvider::fail(const QString &error)
{
    qWarning("[AudioProvider] play error: %s", qUtf8Printable(error));
    DebugLogService::audio(u"play() THREW: "_s + error, true);
    const qint64 chat = chatId();
    stop();
    emit failed(chat);
}

void AudioProvider::follow()
{
    const MediaPlayer::State &state = m_player->state();
    if (!state.error.isEmpty()) {
        m_trial->fail(state.blame);
        if (m_trial->isWorthOne())
            open(state.position);
        else
            fail(QString(state.error));
        return;
    }
    if (std::exchange(m_hasEnded, state.hasEnded) != state.hasEnded && state.hasEnded)
        QMetaObject::invokeMethod(this, [this, turn = m_turns.current()] {
            if (turn.isCurrent())
                goOn();
        }, Qt::QueuedConnection);
    emit changed();
}

void AudioProvider::goOn()
{
    if (const auto following = next()) {
        play(*following);
        return;
    }
    pause();
    m_player->seek(0ms);
    m_leaving.start(3s, [this] { stop(); });
}

// The first sound of the first later message that has one.
std::optional<AudioProvider::Item> AudioProvider::next() const
{
    const MessageList messages = m_chats.messages().getAllMessages(chatId());
    const auto holds = [this](const MessagePtr &message) {
        const QList<Attachment> &files = message->attachments;
        return std::any_of(files.begin(), files.end(), [this](const Attachment &file) { return file.id == attachmentId(); });
    };
    auto message = std::find_if(messages.begin(), messages.end(), holds);
    while (message != messages.end() && ++message != messages.end()) {
        const QList<Attachment> &files = (*message)->attachments;
        const auto sound = std::find_if(files.begin(), files.end(), isSound);
        if (sound == files.end())
            continue;
        const auto &author = (*message)->user;
        return Item{*sound, chatId(), author ? m_nicknames.displayName(author->id, author->name) : QString(), (*message)->createdAt,
                    (*message)->id};
    }
    return {};
}

void AudioProvider::toggle()
{
    m_leaving.stop();
    if (!m_item)
        return;
    if (isPlaying())
        pause();
    else
        sound();
}

void AudioProvider::seek(qreal milliseconds)
{
    m_leaving.stop();
    if (m_player)
        m_player->seek(std::chrono::milliseconds(qint64(milliseconds)));
}

void AudioProvider::stop()
{
    m_leaving.stop();
    m_turns.next();
    m_stop.request_stop();
    m_stop = std::stop_source();
    leavePlayer();
    m_isFetching = false;
    m_whole.reset();
    if (std::exchange(m_item, {}))
        emit changed();
}
