#include "apart/message_socket.h"
#include "apart/picture_passage.h"
#include "apart/small_program.h"
#include "confined/process.h"
#include "confined/sound_gate.h"
#include "confinement.h"
#include "room_connection.h"

#include <QCoreApplication>
#include <QSocketNotifier>

#include <malloc.h>
#include <unistd.h>

// The media room of one call, in a process of its own. It ends with the call, or of what somebody sends there.

namespace {

constexpr rlim_t s_mostMemory = 512 << 20;                 // five times what a call takes
constexpr int s_largePicture = 32 << 20;                    // below that, memory is kept for the next one

class Room
{
public:
    Room(MediaCore &core, int othersPictures, int ownPictures);

private:
    void obey();
    void show(const lk::VideoFrameReceived &picture);
    static void tell(const room::News &news) { sendMessage(SmallProgram::socketHandle, news); }

    PicturePassage m_othersPictures, m_ownPictures;
    RoomConnection m_connection;
    QSocketNotifier m_wishes{SmallProgram::socketHandle, QSocketNotifier::Read};
};

template<typename Message>
int receive(Message &message)
{
    int handle = -1;
    if (!receiveMessage(SmallProgram::socketHandle, message, handle))
        _exit(0);                                           // the program has ended
    return handle;
}

int nextHandle()
{
    room::Wish start;
    return receive(start);
}

Room::Room(MediaCore &core, int othersPictures, int ownPictures)
    : m_othersPictures(PicturePassage::Filling, SharedMemory::from(othersPictures)),
      m_ownPictures(PicturePassage::Reading, SharedMemory::from(ownPictures)), m_connection(core)
{
    m_connection.onNews = &Room::tell;
    m_connection.onPicture = [this](const lk::VideoFrameReceived &picture) { show(picture); };
    QObject::connect(&m_wishes, &QSocketNotifier::activated, [this] { obey(); });
}

void Room::obey()
{
    room::Wish wish;
    receive(wish);
    switch (wish.kind) {
    case room::Wish::Start:
        return;
    case room::Wish::Join: {
        room::Place place;
        receive(place);
        return m_connection.join(place);
    }
    case room::Wish::Microphone:
        return m_connection.ownTracks().setMicrophoneOn(wish.isOn);
    case room::Wish::Camera:
        return m_connection.ownTracks().setCamera(wish);
    case room::Wish::Show:
        return m_connection.setShownSize({int(wish.width), int(wish.height)});
    case room::Wish::TakePicture:
        while (const auto picture = m_ownPictures.take())
            m_connection.ownTracks().sendPicture(*picture, m_ownPictures.place());
        return;
    case room::Wish::Answer:
        return tell({room::News::SignOfLife});
    case room::Wish::Leave:
        return m_connection.leave();
    }
}

void Room::show(const lk::VideoFrameReceived &received)
{
    const lk::VideoBufferInfo &info = received.buffer().info();
    if (info.type() != lk::I420 || info.components_size() != 3 || !CallPicture::isPossible(info.width(), info.height()))
        return;
    const CallPicture picture{CallPicture::I420, std::uint16_t(info.width()), std::uint16_t(info.height()), std::uint16_t(received.rotation())};
    const auto planes = picture.planes();
    for (int i = 0; i < 3; ++i) {
        const auto *from = reinterpret_cast<const uchar *>(info.components(i).data_ptr());
        uchar *to = m_othersPictures.place() + planes[i].start;
        for (size_t row = 0; row < planes[i].rows; ++row, from += info.components(i).stride(), to += planes[i].rowSize)
            std::copy_n(from, planes[i].rowSize, to);
    }
    if (m_othersPictures.give(picture))
        tell({room::News::NewPicture});
}

void join(int count, char **arguments)
{
    openSoundGate();
    confined::limitMemory(s_mostMemory, s_mostMemory);
    mallopt(M_MMAP_THRESHOLD, s_largePicture);
    qputenv("QT_NO_GLIB", "1");
    const QCoreApplication application(count, arguments);
    MediaCore core;
    if (!core.load(nextHandle()) || !hideUsersFiles())
        return;
    core.begin();
    const int othersPictures = nextHandle(), ownPictures = nextHandle();
    const Room room(core, othersPictures, ownPictures);
    QCoreApplication::exec();
}

} // namespace

int main(int count, char **arguments)
{
    confined::begin("kolta-room");
    confined::startCopies([&] { join(count, arguments); });
}
