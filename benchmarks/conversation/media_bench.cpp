#include "../virtual_screen.h"
#include "stored_chat.h"

#include "service/domains/files.h"
#include "service/samples/picture.h"

#include <QApplication>
#include <QLoggingCategory>

// A chat of pictures and films: what the program's thread does for a frame while they pass by, and that they leave its
// memory again.

namespace {

constexpr int count = 2200;
constexpr qreal pixelsPerFrame = 6000.0 / 60;

QString pathOf(int i) { return QStringLiteral("bench/%1.png").arg(i); }

Message messageOf(const StoredChat &stored, int i)
{
    Message message = stored.message(i);
    Attachment file{.id = i, .type = "image", .path = pathOf(i)};
    file.width = 800;
    file.height = 500 + i % 5 * 150;
    if (i % 4 == 0) {
        file.type = QStringLiteral("video");
        file.thumbnail = file.path;
        file.path = QStringLiteral("bench/%1.mp4").arg(i);
        file.duration = 20;
        file.size = 3 << 20;
    }
    message.attachments = {file};
    return message;
}

} // namespace

int main(int argc, char *argv[])
{
    keepPicturesApart();
    const VirtualScreen screen;
    QApplication application(argc, argv);
    QLoggingCategory::setFilterRules(QStringLiteral("*.debug=false\n*.info=false"));
    standin::Service service(standin::Service::OwnThread);
    service.start();
    const standin::Id anna = service.addUser(QStringLiteral("Анна")), boris = service.addUser(QStringLiteral("Борис"));
    const standin::Id chat = service.personalChat(anna, boris);
    const StoredChat stored{anna, boris, chat, service.write(boris, chat, QStringLiteral("Привет")), count};
    service.with([](standin::World &world) {
        QList<QByteArray> pictures;
        for (int shape = 0; shape < 5; ++shape)
            pictures.append(standin::picture(shape, 800, 500 + shape * 150));
        for (int i = 1; i <= count; ++i)
            world.files->put(QStringLiteral("/media/") + pathOf(i), pictures[i % 5], QStringLiteral("image/png"));
    });
    service.on("GET", "/chats/*/messages").answer(503);     // what is stored must do
    HomeWindow home(service, anna, {1100, 720});
    home.openAndLoad();
    store(home, stored, messageOf);
    home.driver().click(QStringLiteral("chat%1").arg(chat));
    waitUntil([&] { return messagesIn(home) && messagesIn(home)->isBuilt(stored.newest); });
    scroll(home, stored, {100, 700, 2000}, pixelsPerFrame);
}
