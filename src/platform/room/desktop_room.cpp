#include "desktop_room.h"

#include "apart/message_socket.h"
#include "room_pictures.h"
#include "utils/background.h"
#include "utils/waiting.h"

#include <QMetaMethod>

#include <sys/socket.h>

using namespace std::chrono_literals;

namespace {

std::exception_ptr roomError(const QString &why)
{
    return std::make_exception_ptr(RoomError(why));
}

template<size_t Size>
void write(const std::string &text, std::array<char, Size> &place)
{
    if (text.size() >= Size)
        throw RoomError(QStringLiteral("an address or a token is too long"));
    *std::ranges::copy(text, place.begin()).out = 0;
}

MediaRoom::State stateOf(const room::News &news)
{
    MediaRoom::State state{.connection = MediaRoom::Connection(std::min<quint32>(news.connection, room::News::Disconnected)),
                           .isConnectionWeak = news.isConnectionWeak != 0,
                           .lacksMicrophone = news.lacksMicrophone != 0};
    for (size_t i = 0; i < std::min<size_t>(news.count, news.others.size()); ++i) {
        const room::News::Participant &one = news.others[i];
        state.others.append({one.isMuted != 0, one.hasPicture != 0, one.isSpeaking != 0, one.isConnectionWeak != 0});
    }
    return state;
}

} // namespace

DesktopRoom::~DesktopRoom()
{
    for (RoomProcess *process : {m_process.data(), m_next.data()}) {
        if (process)
            process->leave();
    }
    m_joined.fail(roomError(QStringLiteral("the room was left")));
}

QCoro::Task<> DesktopRoom::join(QString address, QString token)
{
    write(address.toStdString(), m_place.address);
    write(token.toStdString(), m_place.token);
    m_soundWatch.emplace([this](const DesktopSound &sound) { hear(sound); });
    inBackground(joinWithSound());
    return m_joined.task();
}

QCoro::Task<> DesktopRoom::joinWithSound()
{
    const Turn stay = m_stay.current();
    Deferred<> soundIsKnown = m_soundIsKnown;
    try {
        co_await withLimit(soundIsKnown.task(), 3s);
    } catch (const TimeLimitExceeded &) {
        if (stay.isCurrent())
            qWarning("📞 The sound server hangs");
    }
    if (!stay.isCurrent() || !m_next)
        co_return;
    soundIsKnown.resolve();                                 // what it says later is news
    m_usedSound = m_sound;
    write(m_sound.server, m_place.soundServer);
    m_next->join(m_place);
}

void DesktopRoom::setMicrophoneOn(bool isOn)
{
    wish({.kind = room::Wish::Microphone, .isOn = isOn});
}

void DesktopRoom::setCameraOn(bool isOn)
{
    wish({.kind = room::Wish::Camera, .isOn = isOn, .width = pictureSize.width(), .height = pictureSize.height(), .rate = picturesASecond});
}

void DesktopRoom::showIn(QVideoSink *view, QSize size)
{
    m_view = view;
    wish({.kind = room::Wish::Show, .width = quint32(std::max(size.width(), 0)), .height = quint32(std::max(size.height(), 0))});
}

void DesktopRoom::sendPicture(const QVideoFrame &picture)
{
    if (state().connection != Connection::connected)
        return;
    m_nextPicture = picture;
    if (!std::exchange(m_isSending, true))
        inBackground(sendPictures());
}

void DesktopRoom::begin()
{
    m_next = new RoomProcess;
    m_next->onNews = [this, process = m_next.data()](const room::News &news) { hear(news, process); };
    m_next->onEnd = [this, process = m_next.data()] { lose(process); };
    for (const auto &[kind, wish] : m_wishes)
        m_next->tell(possible(wish));
}

void DesktopRoom::wish(const room::Wish &wish)
{
    m_wishes[wish.kind] = wish;
    for (RoomProcess *process : {m_process.data(), m_next.data()}) {
        if (process)
            process->tell(possible(wish));
    }
}

// When the last microphone is gone, the server records what the machine plays.
room::Wish DesktopRoom::possible(room::Wish wish) const
{
    if (wish.kind == room::Wish::Microphone && hasNoMicrophone())
        wish.isOn = false;
    return wish;
}

void DesktopRoom::hear(const DesktopSound &sound)
{
    m_sound = sound;
    m_newSound.stop();
    if (sound.server.empty())
        m_usedSound = {};
    if (m_soundIsKnown.resolve() || sound.server.empty())
        return;
    setMicrophoneOn(m_wishes[room::Wish::Microphone].isOn);
    m_newSound.start(300ms, [this] { useNewSound(); });     // a server that starts finds its devices one by one
}

void DesktopRoom::useNewSound()
{
    if (!isWanted())
        return;
    if (!m_usedSound.server.empty() && m_usedSound.hasMicrophone >= m_sound.hasMicrophone) {
        State now = state();
        now.lacksMicrophone = !m_sound.hasMicrophone;
        return set(now);
    }
    if (m_next)
        m_next->leave();
    begin();
    inBackground(joinWithSound());
}

void DesktopRoom::hear(const room::News &news, RoomProcess *from)
{
    switch (news.kind) {
    case room::News::Joined:
        m_joined.resolve();
        break;
    case room::News::Trouble: {
        const QString why = QString::fromUtf8(news.why.data(), qstrnlen(news.why.data(), news.why.size())).simplified();
        qInfo("📞 kolta-room: %s", qUtf8Printable(why));
        m_joined.fail(roomError(why));
        break;
    }
    case room::News::Change:
        hear(stateOf(news), from);
        break;
    case room::News::NewPicture:
        if (from == m_process && !std::exchange(m_isShowing, true))
            inBackground(showPictures());
        break;
    default:
        break;
    }
}

// Nobody is in a room twice: when the next one comes in, the one before is out.
void DesktopRoom::hear(State state, RoomProcess *from)
{
    const bool hasJoined = from == m_next && state.connection == Connection::connected;
    const bool makesWay = from == m_process && m_next && state.connection == Connection::disconnected;
    if (m_process && (hasJoined || makesWay))
        std::exchange(m_process, nullptr)->leave();
    if (hasJoined) {
        m_process = std::exchange(m_next, nullptr);
        m_usedSound.hasMicrophone = !state.lacksMicrophone;
        state.lacksMicrophone = state.lacksMicrophone || hasNoMicrophone();
    } else {
        state.lacksMicrophone = this->state().lacksMicrophone;          // it knows only what it began with
    }
    if (from == m_process)
        set(state);
}

// Who ends it twice ends the call.
void DesktopRoom::lose(RoomProcess *process)
{
    (process == m_next ? m_next : m_process) = nullptr;
    if (m_process)
        return;                                             // it goes on with the sound that it had
    const QString why = QStringLiteral("kolta-room has ended");
    qWarning("📞 %s", qUtf8Printable(why));
    if (!m_next && m_joined.fail(roomError(why)))
        return;                                             // which may have left
    if (!m_next && isWanted() && !std::exchange(m_hasJoinedAgain, true)) {
        begin();
        inBackground(joinWithSound());
    }
    State now = state();
    now.connection = m_next ? Connection::reconnecting : Connection::disconnected;
    now.others.clear();
    set(now);
}

bool DesktopRoom::isWanted() const
{
    const bool isListening = isSignalConnected(QMetaMethod::fromSignal(&MediaRoom::changed));       // who hangs up does so no more
    return isListening && state().connection != Connection::disconnected;
}

QCoro::Task<> DesktopRoom::sendPictures()
{
    const Turn stay = m_stay.current();
    while (m_process && m_nextPicture.isValid()) {
        const auto send = [frame = std::exchange(m_nextPicture, {}), passage = m_process->ownPictures, socket = m_process->socket()] {
            const CallPicture picture = putPicture(frame, passage->place());
            if (picture.isPossible() && passage->give(picture))
                sendMessage(*socket, room::Wish{room::Wish::TakePicture}, -1, MSG_DONTWAIT);        // the program's thread may be busy
        };
        co_await m_worker.run(send);
        if (!stay.isCurrent())
            co_return;
    }
    m_isSending = false;
}

QCoro::Task<> DesktopRoom::showPictures()
{
    const Turn stay = m_stay.current();
    while (m_process) {
        const auto passage = m_process->othersPictures;
        const std::optional<CallPicture> picture = passage->take();
        if (!picture)
            break;
        const auto copy = [picture = *picture, passage] { return takePicture(picture, passage->place()); };
        const QVideoFrame frame = co_await m_worker.run(copy);
        if (!stay.isCurrent())
            co_return;
        if (m_view && frame.isValid())
            m_view->setVideoFrame(frame);
    }
    m_isShowing = false;
}
