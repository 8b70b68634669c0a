#include "audio_provider.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/people/nickname_provider.h"
#include "services/media/file_downloads.h"
#include "utils/debug_log_service.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

QString endingFor(const QString &mimeType)
{
    static const QHash<QString, QString> s_endings{
        {u"audio/aac"_s, u"aac"_s}, {u"audio/mpeg"_s, u"mp3"_s}, {u"audio/ogg"_s, u"ogg"_s}, {u"audio/opus"_s, u"opus"_s},
        {u"audio/wav"_s, u"wav"_s}, {u"audio/x-wav"_s, u"wav"_s}, {u"audio/flac"_s, u"flac"_s}, {u"audio/webm"_s, u"webm"_s},
    };
    return s_endings.value(mimeType.section(u';', 0, 0).trimmed().toLower(), u"m4a"_s);
}

bool isSound(const Attachment &file) { return file.isVoice() || file.isAudio(); }

} // namespace

AudioProvider::AudioProvider(ChatProvider &chats, const NicknameProvider &nicknames, MediaPlayers &players, FileDownloads &downloads,
                             const QString &folder)
    : m_chats(chats), m_nicknames(nicknames), m_players(players), m_downloads(downloads), m_folder(folder)
{
}

AudioProvider::~AudioProvider()
{
    m_stop.request_stop();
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
        toggle();                           // nothing yet while it is fetched
        return;
    }
    begin(item);
}

QCoro::Task<> AudioProvider::begin(Item item)
{
    stop();
    const Turn turn = m_turns.current();
    const Attachment &file = item.file;
    m_item = item;
    m_isFetching = true;
    emit changed();
    QString path = file.localFilePath;
    if (!QFile::exists(path)) {
        path = m_folder + u"/audio_%1.%2"_s.arg(file.id).arg(endingFor(file.mimeType));
        FileRequest request{.url = file.fullUrl(), .path = path, .size = file.size};
        request.stop = m_stop.get_token();
        try {
            co_await m_downloads.fetch(request);
        } catch (const std::exception &error) {
            if (turn.isCurrent())
                fail(QString::fromUtf8(error.what()));
            co_return;
        }
        if (!turn.isCurrent())
            co_return;
    }
    m_isFetching = false;
    m_hasEnded = false;
    m_player = m_players.create(MediaPlayers::Sound);
    connect(m_player.get(), &MediaPlayer::changed, this, &AudioProvider::follow);
    m_player->open(path);
    m_player->play();
    emit changed();
}

void AudioProvider::fail(const QString &error)
{
    qWarning("[AudioProvider] play error: %s", qUtf8Printable(error));
    DebugLogService::audio(u"play() THREW: "_s + error, true);
    stop();
}

void AudioProvider::follow()
{
    const MediaPlayer::State &state = m_player->state();
    if (!state.error.isEmpty()) {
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
    m_player->pause();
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
        return Item{*sound, chatId(), author ? m_nicknames.displayName(author->id, author->name) : QString(), (*message)->createdAt};
    }
    return {};
}

void AudioProvider::toggle()
{
    m_leaving.stop();
    if (!m_player)
        return;
    if (isPlaying())
        m_player->pause();
    else
        m_player->play();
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
    if (m_player) {
        disconnect(m_player.get(), nullptr, this, nullptr);
        m_player.release()->deleteLater();
    }
    m_isFetching = false;
    if (std::exchange(m_item, {}))
        emit changed();
}
