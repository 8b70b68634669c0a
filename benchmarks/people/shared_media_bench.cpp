/*
 * Gives one chat a made-up history of 10,000 pictures, opens its media grid and scrolls to the
 * very end, then prints what the opening and the frames cost. Requests for attachments are
 * answered by pageOf from arithmetic on ids, while the picture files lie ready in the service
 * under the paths it names. Each frame's handler notes the thread time since the last one, moves
 * the grid on and asks for another frame, until the end is reached with all pictures loaded.
 */
#include "../measure.h"
#include "../virtual_screen.h"

#include "screens/home/home_window.h"
#include "service/domains/files.h"
#include "service/samples/picture.h"

#include <QApplication>
#include <QLoggingCategory>

// The grid of a chat with 10,000 pictures: how soon it is there, and what the program's thread does for a frame while all
// of them pass by, page after page.

using namespace Qt::StringLiterals;

namespace {

constexpr int count = 10'000;
// 12,000 pixels a second at 60 frames a second make 200 pixels for each frame.
constexpr qreal pixelsPerFrame = 12'000.0 / 60;

double threadMs() { return double(measure::threadTime()) / 1e6; }

QJsonArray pageOf(const standin::Request &request, standin::Id chat, standin::Id author)
{
    constexpr qint64 firstId = 1'000'000;
    QJsonArray page;
    if (request.value(u"kind"_s) != u"media")
        return page;
    // Pages run from the newest id down, and before_id itself is left out. Without it the first
    // picture is 1,009,999; with before_id 1,000,050 and a limit of 50 the page holds 1,000,049 to
    // 1,000,000, and asking before 1,000,000 gives an empty page.
    const qint64 before = request.query.hasQueryItem(u"before_id"_s) ? request.value(u"before_id"_s).toLongLong() : firstId + count;
    for (qint64 id = before - 1; id >= firstId && page.size() < request.value(u"limit"_s).toInt(); --id) {
        // The path counts from 0 to 9,999 and has to match the names under which main puts the
        // files.
        const QJsonObject file{{"id", id}, {"type", "image"}, {"path", u"bench/%1.png"_s.arg(id - firstId)}};
        page << QJsonObject{{"id", id}, {"chat_id", chat}, {"user_id", author}, {"type", "image"},
                            {"created_at", "2026-01-01T10:00:00Z"}, {"attachments", QJsonArray{file}}};
    }
    return page;
}

} // namespace

int main(int argc, char *argv[])
{
    const VirtualScreen screen;
    QApplication application(argc, argv);
    QLoggingCategory::setFilterRules(u"*.debug=false\n*.info=false"_s);
    standin::Service service(standin::Service::OwnThread);
    service.start();
    const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Борис"_s);
    service.makeContacts(anna, boris);
    const standin::Id chat = service.personalChat(anna, boris);
    service.write(boris, chat, u"Привет"_s);
    service.with([](standin::World &world) {
        const QList<QByteArray> pictures{standin::picture(0, 320, 240), standin::picture(1, 240, 320), standin::picture(2, 320, 320)};
        for (int i = 0; i < count; ++i)
            world.files->put(u"/media/bench/%1.png"_s.arg(i), pictures[i % 3], u"image/png"_s);
    });
    service.on("GET", "/chats/*/attachments").answer([=](const standin::Request &request) { return pageOf(request, chat, boris); });
    HomeWindow home(service, anna, {1100, 900});
    home.openChat(chat);
    home.driver().click(u"chatTitleButton"_s);
    QQuickItem &row = home.driver().item(u"sharedMediaRow"_s);
    pass(500);

    const double start = threadMs();
    QMetaObject::invokeMethod(&row, "clicked");
    // The first picture has to be found before the clock is read again, so the time covers the way
    // to it and not only the click.
    home.driver().item(u"sharedMedium0"_s);
    std::printf("the grid opens in %.0f ms of the program's thread\n", threadMs() - start);
    pass(600);

    QQuickItem &grid = home.driver().item(u"sharedMediaGrid"_s);
    std::vector<double> frames;
    double before = 0;
    QEventLoop scrolling;
    QObject::connect(home.stage.window.get(), &QQuickWindow::afterAnimating, &scrolling, [&] {
        const double now = threadMs();
        if (before > 0)
            frames.push_back(now - before);
        before = now;
        // The height is read anew for each frame, because it grows as further pages arrive.
        const qreal end = grid.property("contentHeight").toReal() - grid.height();
        const qreal next = std::min(grid.property("contentY").toReal() + pixelsPerFrame, end);
        grid.setProperty("contentY", next);
        // The end alone is not enough: when scrolling is ahead of loading, it is only the end of
        // the pages so far, and the grid waits there for more.
        if (next == end && grid.property("count").toInt() == count)
            scrolling.quit();
        // Without this a grid that stands still while it waits for a page would draw no further
        // frame, and the handler would not run again.
        home.stage.window->update();
    });
    home.stage.window->update();
    scrolling.exec();
    std::sort(frames.begin(), frames.end());
    std::printf("scrolling through %d pictures: %.1f ms of the program's thread a frame, %.1f ms for all but one in a hundred\n", count,
                frames[frames.size() / 2], frames[frames.size() * 99 / 100]);
}
