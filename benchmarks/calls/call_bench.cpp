#include "../measure.h"
#include "../virtual_screen.h"

#include "kit/window/signed_in_machine.h"
#include "screens/calls/calling_window.h"
#include "service/domains/calls.h"
#include "service/room/media_server.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QLoggingCategory>
#include <QVideoSink>

// A video call through the media core, pictures both ways: what the program's thread does for a frame. That includes
// painting the camera's stripes, which a real camera brings along.

namespace {

constexpr size_t frameCount = 500;

void sendPictures(MediaRoom &room, QTimer &camera)
{
    QVideoFrame picture(QVideoFrameFormat(MediaRoom::pictureSize, QVideoFrameFormat::Format_YUV420P));
    picture.map(QVideoFrame::WriteOnly);
    for (int plane = 0; plane < picture.planeCount(); ++plane)
        std::fill_n(picture.bits(plane), picture.mappedBytes(plane), 90 + 30 * plane);
    picture.unmap();
    room.setCameraOn(true);
    camera.callOnTimeout([&room, picture] { room.sendPicture(picture); });
    camera.start(1000 / MediaRoom::picturesASecond);
}

} // namespace

int main(int argc, char *argv[])
{
    const VirtualScreen screen;
    qputenv("PULSE_SERVER", "unix:/nonexistent");           // nobody's microphone is opened for a measurement
    QApplication application(argc, argv);
    QLoggingCategory::setFilterRules(QStringLiteral("*.debug=false\n*.info=false"));
    standin::MediaServer media;
    DesktopRooms rooms;
    bool hasFailed = rooms.lack() != MediaRooms::Nothing;
    media.onFailure = [&](const QString &) { hasFailed = true; };
    media.start();
    if (!waitUntil([&] { return hasFailed || !media.address().isEmpty(); }) || hasFailed) {
        std::puts("a call: not measured, as the media core or its server is missing");
        return 0;
    }
    standin::Service service(standin::Service::OwnThread);
    const QString origin = service.start();
    const standin::Id anna = service.addUser(QStringLiteral("Анна")), boris = service.addUser(QStringLiteral("Борис"));
    service.makeContacts(anna, boris);
    service.with([&](standin::World &world) { world.calls->useMediaServer(media.address(), media.secret()); });
    CallingWindow kolta(origin, signedInMachine(service, {anna}), ScriptedCameras::front());
    waitUntil([&] { return !service.channels(anna).isEmpty(); });

    resultOf(kolta.call().initiateCall(boris, QStringLiteral("video")));
    const QJsonObject accepted = service.call(boris, "POST", QStringLiteral("/calls/%1/accept").arg(*kolta.call().activeCallId())).object();
    const std::unique_ptr<MediaRoom> room = rooms.create();
    QTimer camera;
    sendPictures(*room, camera);
    resultOf(room->join(accepted["server_url"].toString(), accepted["token"].toString()));
    const auto *view = kolta.driver.item(QStringLiteral("peerVideo")).property("videoSink").value<QVideoSink *>();

    int pictures = 0;
    QObject::connect(view, &QVideoSink::videoFrameChanged, &camera, [&pictures] { ++pictures; });
    QElapsedTimer time;
    time.start();
    std::vector<double> frames;
    qint64 before = 0;
    QEventLoop talking;
    QObject::connect(&kolta.program.window(), &QQuickWindow::afterAnimating, &talking, [&] {
        const qint64 now = measure::threadTime();
        if (const qint64 last = std::exchange(before, now))
            frames.push_back(double(now - last) / 1e6);
        if (frames.size() >= frameCount)
            talking.quit();
    });
    talking.exec();
    const double perSecond = 1000.0 * pictures / double(time.elapsed());
    std::sort(frames.begin(), frames.end());
    std::printf("a video call: %.1f ms of the program's thread a frame, %.1f ms for all but one in a hundred; %.1f of %d pictures a second arrive\n",
                frames[frames.size() / 2], frames[frames.size() * 99 / 100], perSecond, MediaRoom::picturesASecond);
}
