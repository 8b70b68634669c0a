#include "desktop_room.h"

#include "apart/message_socket.h"
#include "platform/sound_server.h"
#include "room_pictures.h"
#include "utils/background.h"

#include <QMetaMethod>

#include <sys/socket.h>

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
    if (m_process)
        m_process->leave();
    m_joined.fail(roomError(QStringLiteral("the room was left")));
}

QCoro::Task<> DesktopRoom::join(QString address, QString token)
{
    write(address.toStdString(), m_place.address);
    write(token.toStdString(), m_place.token);
    inBackground(joinWithSound());
    return m_joined.task();
}

QCoro::Task<> DesktopRoom::joinWithSound()
{
    const Turn stay = m_stay.current();
    const std::string soundServer = co_await m_worker.run(wakeSoundServer);
    if (!stay.isCurrent() || !m_process)
        co_return;
    write(soundServer, m_place.soundServer);
    m_process->join(m_place);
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

void DesktopRoom::start()
{
    m_nextPicture = {};
    m_process = new RoomProcess;
    m_process->onNews = [this](const room::News &news) { hear(news); };
    m_process->onEnd = [this] { lose(); };
    for (const auto &[kind, wish] : m_wishes)
        m_process->tell(wish);
}

void DesktopRoom::wish(const room::Wish &wish)
{
    m_wishes[wish.kind] = wish;
    if (m_process)
        m_process->tell(wish);
}

void DesktopRoom::hear(const room::News &news)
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
        set(stateOf(news));
        break;
    case room::News::NewPicture:
        if (!std::exchange(m_isShowing, true))
            inBackground(showPictures());
        break;
    default:
        break;
    }
}

// Who ends it twice ends the call.
void DesktopRoom::lose()
{
    const QString why = QStringLiteral("kolta-room has ended");
    qWarning("📞 %s", qUtf8Printable(why));
    if (m_joined.fail(roomError(why)))
        return;                                             // which may have left
    State now = state();
    const bool wasIn = now.connection == Connection::connected || now.connection == Connection::reconnecting;
    const bool isLeaving = !isSignalConnected(QMetaMethod::fromSignal(&MediaRoom::changed));         // who hangs up listens no more
    const bool joinsAgain = wasIn && !isLeaving && !std::exchange(m_hasJoinedAgain, true);
    now.connection = joinsAgain ? Connection::reconnecting : Connection::disconnected;
    now.others.clear();
    if (joinsAgain) {
        start();
        inBackground(joinWithSound());
    }
    set(now);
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
