#include "desktop_rooms.h"

#include "room_connection.h"

namespace {

class DesktopRoom : public MediaRoom
{
public:
    explicit DesktopRoom(MediaCore &core) : m_connection(*new RoomConnection(core))
    {
        m_connection.onChange = [this](const State &state) { set(state); };
    }
    ~DesktopRoom() override { m_connection.leave(); }

    QCoro::Task<> join(QString address, QString token) override { return m_connection.join(address, token); }
    void setMicrophoneOn(bool isOn) override { m_connection.ownTracks().setMicrophoneOn(isOn); }
    void setCameraOn(bool isOn) override { m_connection.ownTracks().setCameraOn(isOn); }
    void sendPicture(const QVideoFrame &picture) override { m_connection.ownTracks().sendPicture(picture); }
    void showIn(QVideoSink *view, QSize size) override { m_connection.showIn(view, size); }

private:
    RoomConnection &m_connection;
};

} // namespace

bool DesktopRooms::isAvailable()
{
    return MediaCore::instance() != nullptr;
}

std::unique_ptr<MediaRoom> DesktopRooms::create()
{
    return std::make_unique<DesktopRoom>(*MediaCore::instance());
}
