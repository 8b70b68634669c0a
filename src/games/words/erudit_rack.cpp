/*
 * Turns taps, drags and hints into tiles laid on the board, and judges what they make. The hand
 * holds the letters and where they lie; the methods here check that a gesture is allowed, change
 * the hand, and then end in one of two ways. If the laid tiles may have changed, afterLaying ends
 * the flights and judges again; if only the look of the rack has changed, publish is enough. judge
 * itself ends in publish, which rebuilds the letters for QML. New states of the table come in
 * through follow.
 */
#include "erudit_rack.h"

#include "services/games/chiptune.h"
#include "services/games/erudit_dictionary.h"
#include "tile_in_qml.h"
#include "utils/background.h"

#include <QRandomGenerator>

using namespace std::chrono_literals;

EruditRack::EruditRack(const EruditPorts &ports, EruditTable &table, QObject *parent) : QObject(parent), m_ports(ports), m_table(table)
{
    connect(&table, &EruditTable::applied, this, &EruditRack::follow);
    connect(&table, &EruditTable::gaveUp, this, [this] {
        endExchange();
        takeAllBack();
    });
}

void EruditRack::follow()
{
    const EruditState &state = m_table.scene().state;
    // Compared before m_board is replaced, since it still has the old size.
    const bool isResized = state.boardSize != m_board.size();
    // The exchange stands first because it must run each time: behind a true isResized, || would
    // skip it and m_boardTiles would keep the old tiles.
    const bool isBoardNew = std::exchange(m_boardTiles, state.board) != state.board || isResized;
    m_board = EruditBoard(state.board, state.boardSize);
    if (isResized)
        emit layoutChanged();
    // True when the hand had to change its laid tiles, so running flights no longer fit and are
    // ended too.
    if (m_hand.follow(state.rack, m_board))
        afterLaying();
    else if (isBoardNew)                        // a new tile beside the laid ones makes another word of them
        judge();
    else
        publish();
}

void EruditRack::setBoardArea(QSizeF area)
{
    if (std::exchange(m_boardArea, area) != area)
        emit layoutChanged();
}

void EruditRack::setBusy(bool isBusy)
{
    m_isBusy = isBusy;
    emit changed();
}

QStringList EruditRack::alphabet()
{
    return {EruditTile::alphabet.begin(), EruditTile::alphabet.end()};
}

// Gestures

void EruditRack::tapLetter(int index)
{
    m_hand.tap(index);
    publish();
}

void EruditRack::tapBoard(QPointF point)
{
    if (const auto cell = layout().cellFor(point))
        tapCell(cell->r, cell->c);
}

void EruditRack::tapCell(int row, int column)
{
    if (!canDrag() || m_isBusy)
        return;
    if (const auto index = m_hand.laidAt({row, column})) {
        m_hand.takeBack(*index);
        // A tap on a laid tile takes it back; a tap on another cell lays the selected letter
        // there.
        afterLaying();
    } else if (m_hand.selected()) {
        placeFromRack(*m_hand.selected(), {row, column});
    }
}

void EruditRack::dropOnBoard(int index, QPointF point)
{
    const auto cell = canDrag() ? dropCell(index, point) : std::nullopt;
    if (!cell)
        return;
    // A letter still on the rack goes through placeFromRack, which may have to ask what a blank
    // stands for. One already laid only changes its cell.
    if (!m_hand.laid(index))
        return placeFromRack(index, *cell);
    m_hand.move(index, *cell);
    afterLaying();
}

void EruditRack::dropOnPanel(int index, QPointF point, int position)
{
    if (canDrag() && layout().cellFor(point))   // a zoomed board goes on below the panel
        return dropOnBoard(index, point);
    // Dropped on the panel, a rack letter takes its new place in the row, while a laid one returns
    // to the rack.
    if (!m_hand.laid(index))
        return reorder(index, position);
    m_hand.takeBack(index);
    afterLaying();
}

// The cell that a tile was lifted from is free for it.
std::optional<EruditCell> EruditRack::dropCell(int index, QPointF point) const
{
    QList<EruditCell> candidates = layout().neighbors(point);
    // The cell right under the point is tried first, then its neighbours, so a slightly missed
    // drop still lands.
    if (const auto below = layout().cellFor(point))
        candidates.prepend(*below);
    for (const EruditCell cell : std::as_const(candidates)) {
        if (isFree(cell) || m_hand.laidAt(cell) == index)
            return cell;
    }
    return std::nullopt;
}

bool EruditRack::isFree(EruditCell cell) const
{
    // contains comes first, so the board is not asked for a cell outside it.
    return m_board.contains(cell) && !m_board.at(cell) && !m_hand.laidAt(cell);
}

bool EruditRack::canLay(int index, EruditCell cell) const
{
    return canDrag() && !m_isBusy && m_hand.has(index) && !m_hand.laid(index) && isFree(cell);
}

void EruditRack::placeFromRack(int index, EruditCell cell)
{
    if (!canLay(index, cell))
        return;
    if (m_hand.isBlank(index)) {
        // The blank is not laid yet: its index and cell wait here until chooseBlank brings the
        // letter.
        m_askedBlank = {index, cell};
        emit blankAsked();
        return;
    }
    m_hand.lay(index, cell, m_hand.rack()[index]);
    afterLaying();
}

// The game has gone on while the question was open.
void EruditRack::chooseBlank(const QString &letter)
{
    // Emptied at once, so a second answer does nothing. The checks are then made anew, because the
    // letter or the cell may have been taken since.
    const auto asked = std::exchange(m_askedBlank, {});
    if (!asked || !m_hand.isBlank(asked->first) || !canLay(asked->first, asked->second))
        return;
    m_hand.lay(asked->first, asked->second, letter);
    afterLaying();
}

void EruditRack::reorder(int index, int position)
{
    m_hand.reorder(index, position);
    publish();
}

void EruditRack::takeAllBack()
{
    m_hand.takeAllBack();
    afterLaying();
}

void EruditRack::shuffle()
{
    // Without a new order there is neither sound nor signal.
    if (!m_hand.shuffle(*QRandomGenerator::global()))
        return;
    m_ports.games->chiptune.rustle();
    publish();
    emit shuffled();
}

void EruditRack::beginExchange()
{
    m_hand.beginExchange();
    afterLaying();
}

void EruditRack::endExchange()
{
    m_hand.endExchange();
    publish();
}

// Flights

bool EruditRack::flyIn(const EruditTiles &tiles)
{
    // When the tiles can't all be laid from this rack, nothing is flown and the caller tells the
    // user.
    if (!m_hand.layAll(tiles))
        return false;
    endFlights();                               // a list equal to the last one would not start anew
    for (const EruditTile &tile : tiles) {
        // layAll has succeeded, so there is a letter at each of these cells.
        const int index = *m_hand.laidAt(tile.cell());
        QVariantMap flight = tileInQml(tile);
        flight.insert("letterIndex", index);
        flight.insert("position", m_hand.positionOf(index));
        m_flights.append(flight);
        m_flying.insert(index);
    }
    // Not afterLaying, which would end the flights that were just listed.
    judge();
    emit flightsChanged();
    return true;
}

void EruditRack::land(int index)
{
    // Only the mark of this letter goes; m_flights keeps the whole list, so the other flights are
    // not disturbed.
    m_flying.remove(index);
    publish();
}

void EruditRack::endFlights()
{
    m_flying.clear();
    if (!std::exchange(m_flights, {}).isEmpty())
        emit flightsChanged();
}

// What the laid tiles bring

void EruditRack::afterLaying()
{
    endFlights();
    judge();
}

void EruditRack::judge()
{
    EruditDictionary &dictionary = m_ports.games->dictionary;
    // A pending retry is dropped, as this call judges the latest tiles and starts its own if
    // needed.
    m_judgingAgain.stop();
    m_verdict = EruditVerdict::of(m_board, m_hand.pending(), m_hand.rack(), dictionary.allWords());
    // The tiles lie well, but the dictionary has not ruled on the words. Loading is asked for, and
    // judging is repeated every 400 ms until it has, or until the tiles no longer pass the check.
    if (m_verdict.check.ok && !m_verdict.dictOk) {
        inBackground(dictionary.ensureLoaded());
        m_judgingAgain.start(400ms, [this] { judge(); });
    }
    emit verdictChanged();
    publish();
}

QVariantList EruditRack::marks() const
{
    QVariantList marks;
    const auto add = [&](QRect cells, bool isWord, bool isSpare) {
        marks.append(QVariantMap{{"cells", QRectF(cells)}, {"isWord", isWord}, {"isSpare", isSpare}});
    };
    for (const EruditTiles &word : m_verdict.missingWords())
        add(cellsAround(word), true, false);
    for (const EruditCell cell : m_verdict.fix.cells)
        add({cell.c, cell.r, 1, 1}, false, false);
    if (const auto cell = m_verdict.fix.removed)
        add({cell->c, cell->r, 1, 1}, false, true);
    return marks;
}

QVariantMap EruditRack::badge() const
{
    // The badge sits at the first word that is formed, or at the laid tiles when there is none.
    const QRect cells = cellsAround(m_verdict.check.words.value(0, m_hand.pending()));
    // Hidden while the dictionary has not ruled, so an unchecked word is not shown as good.
    return {{"isShown", hasLaid() && (m_verdict.isBad() || m_verdict.dictOk == true)}, {"isBad", m_verdict.isBad()},
            {"row", cells.top()}, {"column", cells.left()}};
}

void EruditRack::publish()
{
    QList<RackLetter> letters;
    for (int index = 0; index < m_hand.rack().size(); ++index) {
        const EruditTile *laid = m_hand.laid(index);
        const QString standing = m_hand.isBlank(index) ? QStringLiteral("★") : m_hand.rack()[index];
        // Ids start at 1 and follow the index in the rack, not the shown position, so a letter
        // keeps its id when it is moved along the row.
        letters.append({.id = index + 1,
                        .letter = laid ? laid->letter : standing,
                        .value = EruditTile::valueOf(m_hand.rack()[index]),
                        .position = m_hand.positionOf(index),
                        .wobble = m_hand.wobbleOf(index),
                        .isSelected = m_hand.selected() == index,
                        .isChosen = m_hand.isChosen(index),
                        .isLaid = laid != nullptr,
                        .isFlying = m_flying.contains(index),
                        .row = laid ? laid->r : 0,
                        .column = laid ? laid->c : 0});
    }
    m_letters.show(letters);
    emit changed();
}
