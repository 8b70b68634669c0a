/*
 * Shows a list of 6000 generated messages in a QML window and moves it at a steady step from the
 * newest rows towards the oldest. After each animation step a handler collects the thread's
 * processor time and looks at the oldest row that is built. That row's id decides when memory is
 * read for the first time and when the program quits, so the length of the run depends on rows
 * passed and not on seconds. The results are printed after the event loop has ended.
 */
#include "../virtual_screen.h"

#include "platform/system_appearance.h"
#include "theme/fonts.h"
#include "widgets/engine/look.h"
#include "widgets/list/endless_list.h"

#include <QGuiApplication>
#include <QQmlComponent>
#include <QQuickWindow>
#include <QStandardItemModel>
#include <QTemporaryDir>
#include <QTimer>

#include <ctime>

// Thousands of mixed messages pass by as fast as a hurried hand scrolls: what the program's thread does for a frame.

namespace {
constexpr int rowCount = 6000;
// Rows in each half of the run: memory is compared after the first 2000 and after 2000 more, which
// leaves 2000 of the 6000 unused as a reserve at the far end.
constexpr int measuredRows = 2000;
constexpr qreal pixelsPerFrame = 7000.0 / 60;   // about one row

// The row's looks follow from recordId alone, so each run shows the same mixture. Multiples of 3
// are one's own messages, on the right and without name or avatar; multiples of 7 have a picture
// and multiples of 5 reactions. Row 105 has all of these, row 1 none. The alias list is what main
// uses to reach the EndlessList.
const char window[] = R"(
import QtQuick
import Kolta.Ui
Window {
    width: 800; height: 900; visible: true
    color: Theme.scaffoldBackgroundColor
    property alias list: list
    EndlessList {
        id: list
        anchors.fill: parent
        sideInset: 6; topInset: 70; bottomInset: 74
        delegate: Item {
            id: row
            required property var recordId
            required property string message
            readonly property bool isMine: recordId % 3 === 0
            readonly property bool hasPicture: recordId % 7 === 0
            readonly property bool hasReactions: recordId % 5 === 0
            height: bubble.height + 4
            RoundedBox {
                id: bubble
                x: row.isMine ? row.width - width : 44
                width: Math.max(body.width, 90) + 24
                height: body.height + 34 + (row.hasReactions ? 30 : 0)
                radius: 18
                color: row.isMine ? Theme.bubbleSentStartColor : Theme.bubbleReceivedColor
                Column {
                    id: body
                    x: 12; y: 8
                    Text { visible: !row.isMine; text: "Somebody"; color: Theme.accentColor; font { pixelSize: 13; weight: 600 } }
                    Rectangle { visible: row.hasPicture; width: 350; height: 220; radius: 12; color: Theme.cardColor }
                    Text {
                        width: Math.min(implicitWidth, 400)
                        text: row.message
                        color: Theme.foregroundColor
                        font.pixelSize: 15
                        wrapMode: Text.Wrap
                        textFormat: Text.PlainText
                    }
                }
                Text { anchors { right: status.left; verticalCenter: status.verticalCenter } text: "12:34"; color: Theme.textSecondaryColor; font.pixelSize: 11 }
                Icon { id: status; anchors { right: parent.right; bottom: parent.bottom; margins: 8 } name: "done_all"; size: 15; color: Theme.accentColor }
                Row {
                    visible: row.hasReactions
                    anchors { left: parent.left; bottom: parent.bottom; margins: 8 }
                    spacing: 4
                    Repeater {
                        model: 2
                        Rectangle { width: 40; height: 24; radius: 12; color: Theme.selectedColor; Text { anchors.centerIn: parent; text: "3"; color: Theme.foregroundColor } }
                    }
                }
            }
            AvatarCircle { visible: !row.isMine; y: row.height - 34; size: 32; radius: 16; name: "Somebody" }
            MouseArea { anchors.fill: parent; acceptedButtons: Qt.RightButton }
        }
    }
}
)";

// Gives 1 to 60 words, and any sixty ids in a row give sixty different lengths, so the heights of
// neighbours vary. For id 5 that is 1 + 65 % 60 = 6 words, starting with words[5], "station".
QString textOf(int id)
{
    static const QStringList words = QStringLiteral("so we meet at the station and then вечером пойдём куда-нибудь поужинать вместе").split(u' ');
    QStringList text;
    for (int i = 0; i < 1 + id * 13 % 60; ++i)
        text.append(words[(id + i) % words.size()]);
    return text.join(u' ');
}

double threadMilliseconds()
{
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

// The second number in statm is the resident memory in pages, taken here as 4096 bytes: 51,200
// pages are 200 MB. It gives 0 if the file can't be opened.
double megabytes()
{
    QFile file(QStringLiteral("/proc/self/statm"));
    return file.open(QIODevice::ReadOnly) ? file.readAll().split(' ')[1].toDouble() * 4096 / 1048576 : 0;
}
}

int main(int argc, char *argv[])
{
    const VirtualScreen screen;
    QGuiApplication application(argc, argv);
    const QTemporaryDir folder;
    Preferences preferences(folder.filePath(QStringLiteral("preferences.json")));
    ScriptedAppearance appearance;
    loadFonts();
    Look look(preferences, appearance);
    QQmlEngine engine;
    look.serve(engine);
    QQmlComponent component(&engine);
    component.setData(window, {});
    const std::unique_ptr<QObject> root(component.create());
    // Create returns null when the QML has an error, and the rest needs the window.
    if (!root)
        qFatal("%s", qPrintable(component.errorString()));

    QStandardItemModel model;
    model.setItemRoleNames({{Qt::UserRole, "recordId"}, {Qt::UserRole + 1, "message"}});
    for (int id = 0; id < rowCount; ++id) {
        auto *item = new QStandardItem;
        item->setData(id, Qt::UserRole);
        item->setData(textOf(id), Qt::UserRole + 1);
        model.appendRow(item);
    }
    auto &list = *root->property("list").value<EndlessList *>();
    list.setModel(&model);

    std::vector<double> frames;
    double last = 0, memoryBefore = 0;
    QObject::connect(static_cast<QQuickWindow *>(root.get()), &QQuickWindow::afterAnimating, [&] {
        const double now = threadMilliseconds();
        // Frames before the motion starts are left out, but last is kept up to date below, so the
        // first moving frame is measured from its real predecessor.
        if (list.isMoving())
            frames.push_back(now - last);
        last = now;
        const auto built = list.builtRows();
        // With no rows built, rowCount stands in for the id, which meets neither of the conditions
        // below.
        const qint64 oldest = built.isEmpty() ? rowCount : built.constFirst().id;
        // Zero means not read yet, so memory is read once, when a row with an id below 4000 is
        // first built.
        if (memoryBefore == 0 && oldest < rowCount - measuredRows)
            memoryBefore = megabytes();
        // Queued, so that the quit is handled by the event loop and not in the middle of this
        // frame.
        if (oldest < rowCount - 2 * measuredRows)
            QMetaObject::invokeMethod(&application, &QCoreApplication::quit, Qt::QueuedConnection);
    });
    QTimer::singleShot(1000, &list, [&] {
        ListMotion motion;
        // Adds the same distance at each call, whatever time is passed in, so a slow frame does
        // not lead to a larger jump in the next. The sum is kept inside the lambda, which is why
        // it is mutable.
        motion.remaining = [place = 0.0](qreal) mutable { return place += pixelsPerFrame; };
        // The motion never ends by itself; the frame handler stops the program.
        motion.isOver = [](qreal) { return false; };
        list.run(motion);
    });
    application.exec();

    std::sort(frames.begin(), frames.end());
    std::printf("scrolling through %d messages: %.1f ms of the program's thread a frame, %.1f ms for all but one in a hundred\n",
                2 * measuredRows, frames[frames.size() / 2], frames[frames.size() * 99 / 100]);
    // The second reading is taken here, after the loop. Growth near zero means that rows left
    // behind do not pile up in memory.
    std::printf("memory: %.0f MB after the first %d, %+.1f MB after as many more\n", memoryBefore, measuredRows, megabytes() - memoryBefore);
    static_cast<QQuickWindow *>(root.get())->close();
}
