#include "../measure.h"
#include "../virtual_screen.h"

#include "platform/picture_decoders.h"
#include "screens/home/home_window.h"
#include "screens/media/media_tile.h"
#include "service/domains/files.h"
#include "service/samples/picture.h"
#include "widgets/pages/navigator.h"

#include <QApplication>
#include <QLoggingCategory>

// The viewer of pictures with thirty photos as large as those of phones: how soon it opens, how soon the next one stands,
// and what the program's thread does for a frame while they are turned.

using namespace Qt::StringLiterals;

namespace {

constexpr int count = 30;
constexpr QSize size(4000, 3000);

QVariantList photos(standin::Service &service)
{
    QVariantList photos;
    // Two pictures, one wide and one tall, are made once and shared by the 30 photos in turn. Each
    // photo still has its own id and path.
    const QList<QByteArray> files{standin::picture(0, size.width(), size.height()), standin::picture(1, size.height(), size.width())};
    for (int i = 0; i < count; ++i) {
        const Attachment photo{.id = i + 1, .type = u"image"_s, .path = u"bench/%1.png"_s.arg(i)};
        service.with([&](standin::World &world) { world.files->put(u"/media/"_s + photo.path, files[i % 2], u"image/png"_s); });
        Message message;
        message.id = i + 1;
        photos.append(QVariant::fromValue(MediaTile::of(message, photo)));
    }
    return photos;
}

// The clock starts before the deed, so the deed's own time is included. The page must be the one
// asked for and also ready: while the pages are not yet found, or still show the photo before, the
// wait goes on.
double millisecondsUntilShown(HomeWindow &home, int photo, const std::function<void()> &deed)
{
    QElapsedTimer timer;
    timer.start();
    deed();
    waitUntil([&] {
        const QQuickItem *pages = home.driver().find(u"picturePages"_s);
        return pages && pages->property("currentIndex") == photo && pages->property("currentItem").value<QQuickItem *>()->property("isReady").toBool();
    });
    return double(timer.nsecsElapsed()) / 1e6;
}

} // namespace

int main(int argc, char *argv[])
{
    const VirtualScreen screen;
    QApplication application(argc, argv);
    QLoggingCategory::setFilterRules(u"*.debug=false\n*.info=false"_s);
    PictureDecoders::current().begin();                     // as the program does at its start
    standin::Service service(standin::Service::OwnThread);
    service.start();
    const QVariantList pictures = photos(service);
    HomeWindow home(service, service.addUser(u"Анна"_s), {1100, 720});
    home.openAndLoad();

    std::vector<double> steps, frames;
    qint64 last = measure::threadTime();
    QObject::connect(home.stage.window.get(), &QQuickWindow::afterAnimating, &home.stage.engine, [&] {
        const qint64 now = measure::threadTime();
        // Exchange hands back the previous time and stores the new one, so the intervals join
        // without gaps.
        frames.push_back(double(now - std::exchange(last, now)) / 1e6);
    });
    const double opening = millisecondsUntilShown(home, 0, [&] {
        engineObject<Navigator>(&home.stage.engine)->showPopup(u"PictureViewer"_s, {{u"pictures"_s, pictures}, {u"index"_s, 0}});
    });
    for (int i = 1; i < count; ++i) {
        // This pause lies outside the timed step, though its frames are still collected.
        QTest::qWait(600);                                  // somebody looks at it
        steps.push_back(millisecondsUntilShown(home, i, [&] { home.driver().press(Qt::Key_Right); }));
    }
    std::ranges::sort(steps);
    std::ranges::sort(frames);
    // There are 29 steps for 30 photos; once sorted, steps[14] is the middle one and the last is
    // the slowest.
    std::printf("from the click to the first photo: %.0f ms; to the next one: %.0f ms, %.0f ms at worst\n", opening, steps[steps.size() / 2],
                steps.back());
    std::printf("turning photos: %.1f ms of the program's thread a frame, %.1f ms for all but one in a hundred (8 at most)\n",
                frames[frames.size() / 2], frames[frames.size() * 99 / 100]);
}
