/*
 * Plays a game by robot until the board is crowded, then opens it in the window of one player. On
 * that same board it times two searches for moves with given racks, and after them the frames of
 * repeated drags. Both use the processor time of the calling thread, so waiting for a frame adds
 * nothing.
 */
#include "../measure.h"
#include "../virtual_screen.h"

#include "games/words/erudit_window.h"
#include "service/games/word_robot.h"

#include <QApplication>
#include <QLoggingCategory>

#include <cmath>

// The word game late in the evening, on the largest board: how long the search for a hint takes, and what the program's
// thread does for a frame while a tile is carried around and dropped.

namespace {
constexpr size_t frameCount = 1000;
constexpr size_t framesPerDrag = 50;

void measureSearch(const EruditState &state, const WordList &words, const QString &rack)
{
    const qint64 start = measure::threadTime();
    const qsizetype found = findBestMoves(state.board, state.boardSize, words, rackOf(rack)).size();
    std::printf("the %d best moves for %s beside %d tiles: %.0f ms of a worker\n", int(found), qUtf8Printable(rack),
                int(state.board.size()), double(measure::threadTime() - start) / 1e6);
}

// Moves the mouse once for each frame it waits for, until 1000 intervals between frames are
// collected. An interval holds the work of the test's own mouse events as well as the window's.
void measureDragging(EruditWindow &player)
{
    QQuickWindow &window = *player.stage.window;
    std::vector<double> frames;
    qint64 last = 0;
    bool hasDrawn = false;
    const auto connection = QObject::connect(&window, &QQuickWindow::afterAnimating, [&] {
        const qint64 now = measure::threadTime();
        // The first frame has no earlier one to be measured from, so it just sets the start.
        if (last > 0)
            frames.push_back(double(now - last) / 1e6);
        last = now;
        hasDrawn = true;
    });
    const QPointF middle = player.cell(7, 7);
    for (size_t step = 0; frames.size() < frameCount; ++step) {
        // The two different divisors keep the path from being a plain circle; it stays within 150
        // pixels of the cell on either axis.
        const QPoint place = (middle + 150 * QPointF(std::cos(double(step) / 9), std::sin(double(step) / 13))).toPoint();
        // A drag lasts 50 steps: step 0 picks up letter 0, step 49 drops it, step 50 puts the
        // tiles back and picks up letter 1.
        if (step % framesPerDrag == 0) {
            player.game().rack()->takeAllBack();
            player.carry(player.letter(int(step / framesPerDrag % 5)), place);
        }
        QTest::mouseMove(&window, place);
        if (step % framesPerDrag == framesPerDrag - 1)
            QTest::mouseRelease(&window, Qt::LeftButton, {}, place);
        window.update();
        // Reading the flag also clears it, so the next step waits for a new frame.
        waitUntil([&] { return std::exchange(hasDrawn, false); });
    }
    QObject::disconnect(connection);
    std::sort(frames.begin(), frames.end());
    std::printf("dragging a tile: %.1f ms of the program's thread a frame, %.1f ms for all but one in a hundred\n",
                frames[frames.size() / 2], frames[frames.size() * 99 / 100]);
}
}

int main(int argc, char *argv[])
{
    const VirtualScreen screen;
    QApplication application(argc, argv);
    QLoggingCategory::setFilterRules(QStringLiteral("*.debug=false\n*.info=false"));
    EruditChat family;
    family.begin({family.anna, family.boris, family.clara, family.denis});
    // The game may end before 70 tiles lie on the board, hence the second condition.
    while (family.table().board().size() < 70 && !family.table().isOver())
        standin::playAsRobot(family.table(), family.table().turn());
    family.table().deal(family.anna, "ЕАРТСНО");
    EruditWindow anna(family, family.anna, {{1100, 800}});
    anna.openGame(family.game);
    pass(3000);

    const WordList words = anna.providers.all.games.dictionary.allWords().value();
    measureSearch(anna.scene().state, words, "ЕАРТСНО");
    measureSearch(anna.scene().state, words, "ЕАРТС**");
    measureDragging(anna);
}
