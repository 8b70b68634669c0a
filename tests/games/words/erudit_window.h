/*
 * Wraps a home window with the gestures a player makes in the word game: opening it, dragging
 * letters, confirming a word and choosing from the menu. Places are worked out from the items and
 * layout at the moment of use, so they hold after tiles move or the board is zoomed. The methods
 * wait for animations but not for the service, whose answers the caller awaits.
 */
#pragma once

#include "erudit_chat.h"
#include "erudit_taps.h"
#include "games/hub/game_entries.h"
#include "games/words/erudit_game.h"
#include "screens/home/home_window.h"
#include "services/games/erudit_dictionary.h"

// Somebody's window with the word game in it, played by hand.
class EruditWindow : public HomeWindow
{
public:
    // The chat is kept by reference and must outlive the window, so tests declare it first.
    EruditWindow(EruditChat &chat, standin::Id user, const WindowLook &look = {{800, 720}})
        : HomeWindow(chat.service, user, look), m_chat(chat)
    {
        account.preferences.setBool("erudit_sound_muted", true);
        account.open();
        resultOf(providers.all.games.dictionary.ensureLoaded());
    }

    GameEntries &entries() { return GameEntries::of(stage.engine); }
    void openGame(qint64 gameId)
    {
        entries().showErudit(m_chat.chat, gameId);
        pass(600);
    }
    void enterBy(const QStringList &buttons)                // from the chat's sheet of games
    {
        entries().showGamesSheet(m_chat.chat);
        for (const QString &button : buttons) {
            pass(250);
            driver().click(button);
        }
        pass(600);
        // Lets other windows open the same game through the chat.
        m_chat.game = scene().state.id;
    }

    // Looked up at each call, so it follows the screen when a rematch replaces the page.
    EruditGame &game() { return *driver().item("eruditScreen").findChild<EruditGame *>(); }
    const EruditScene &scene() { return game().table()->scene(); }
    const EruditHand &hand() { return game().rack()->hand(); }
    QString text(const QString &name) { return driver().item(name).property("text").toString(); }

    QPoint placeOf(const QString &name)
    {
        const QQuickItem &item = driver().item(name);
        return item.mapToScene(item.boundingRect().center()).toPoint();
    }
    QPoint letter(int index) { return placeOf(QString("eruditLetter%1").arg(index)); }
    // Asks the layout and not a tile, so empty cells have a place too.
    QPoint cell(int row, int column)
    {
        const auto *area = driver().item("eruditBoard").property("area").value<QQuickItem *>();
        return area->mapToScene(game().rack()->layout().tileRect(row, column).center()).toPoint();
    }

    // Leaves the button pressed; the caller must release it. From x 12 to 200 the pointer stops at
    // 59, 106, 153 and 200.
    void carry(QPoint from, QPoint to)
    {
        QTest::mouseMove(stage.window.get(), from);
        QTest::mousePress(stage.window.get(), Qt::LeftButton, {}, from);
        for (int step = 1; step <= 4; ++step)
            QTest::mouseMove(stage.window.get(), from + (to - from) * step / 4, 16);
    }
    void drag(QPoint from, QPoint to)
    {
        carry(from, to);
        QTest::mouseRelease(stage.window.get(), Qt::LeftButton, {}, to);
    }
    void lay(const EruditTiles &tiles)
    {
        for (const EruditTile &tile : tiles) {
            // The hand is asked anew for each tile, so the second К of a word takes the other К.
            drag(letter(letterFor(hand(), tile)), cell(tile.r, tile.c));
            if (tile.blank) {
                pass(300);
                driver().click("eruditBlank" + tile.letter);
                pass(200);
            }
        }
    }
    void play()
    {
        driver().click("eruditMainButton");
        pass(220);
        driver().click("eruditConfirmWord");
        pass(150);
    }
    void choose(const QString &row)
    {
        driver().click("eruditMenuButton");
        pass(220);
        driver().click(row);
        pass(250);
    }

private:
    EruditChat &m_chat;
};
