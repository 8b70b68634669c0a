/*
 * Builds one battle from a fixed seed and times BattlePainter on it, first for the whole page,
 * then for a small image at zoom 4. Both times are printed as multiples of filling the 1100 by 720
 * page with the paper colour, so the piece is weighed against the full page too. The platform is
 * chosen before the application is constructed, because Qt reads it there.
 */
#include "../measure.h"
#include "games/sea_battle/battle_painter.h"
#include "theme/fonts.h"

#include <QGuiApplication>
#include <QPainter>

// The board of a battle of four near its end. It is drawn after each shot, and at each zoom; while it is
// moved, only the pieces that come into view are.
int main(int count, char **arguments)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(count, arguments);
    loadFonts();

    QRandomGenerator chance(1);
    BattleView view{{}, 1, QPoint(9, 9)};
    view.state.myShips = randomLayout(chance);
    for (int sector = 0; sector < 4; ++sector) {
        view.state.players << BattlePlayer{.userId = sector + 1, .quadrant = sector};
        const QList<PlacedShip> fleet = sector == 0 ? view.state.myShips : randomLayout(chance);
        // Shoots at 8 columns and 7 rows of the sector: place 13 is column 5 of row 1. A ship's
        // bottom right cell is marked sunk, its other cells hit.
        for (int place = 0; place < 56; ++place) {
            const QPoint cell(place % 8, place / 8);
            const auto ship = std::ranges::find_if(fleet, [&](const PlacedShip &ship) { return ship.contains(cell); });
            const char *result = ship == fleet.end() ? "miss" : ship->cells().bottomRight() == cell ? "sunk" : "hit";
            view.state.shots << BattleShot{view.state.geometry.sectorOrigins[sector] + cell, result, sector + 1};
        }
    }

    QImage page(1100, 720, QImage::Format_ARGB32_Premultiplied);
    const NotebookPalette palette = NotebookPalette::of(true);
    const BoardLayout layout = BoardLayout::fit(20, 20, page.size(), 152, 78);
    const double plain = measure::nanoseconds([&] { page.fill(palette.paper); });
    QImage piece(256, 256, page.format());
    for (const auto &[what, zoom, image] : {std::tuple("draw a full board", 1, &page), {"draw a piece, four times as large", 4, &piece}}) {
        const double time = measure::nanoseconds([&, zoom = zoom, image = image] {
            QPainter painter(image);
            painter.setRenderHint(QPainter::Antialiasing);
            // Keeps the point (400, 250) where it is: at zoom 4 the shift is (-1200, -750), so the
            // 256 pixel piece shows x from 300 to 364.
            painter.translate(QPointF(400, 250) * (1 - zoom));       // in the first sector
            painter.scale(zoom, zoom);
            BattlePainter(painter, view, palette, layout).paint(page.size());
        });
        measure::print(what, time, "filling its page", plain);
    }
}
