#pragma once

#include "erudit_rules.h"

class QRandomGenerator;

// The user's letters, each known by its index in the service's rack: how they stand, and which of them lie on the board.
class EruditHand
{
public:
    const QStringList &rack() const { return m_rack; }
    bool has(int index) const { return index >= 0 && index < m_rack.size(); }
    bool isBlank(int index) const { return has(index) && m_rack[index] == EruditTile::blankOnRack; }

    // What is laid stays while the rack is the same and its cell is free. Answers whether anything was taken back.
    bool follow(const QStringList &rack, const EruditBoard &board);

    const EruditTiles &pending() const { return m_pending; }            // in the order in which they were laid
    const EruditTile *laid(int index) const;                            // null while it stands on the rack
    std::optional<int> laidAt(EruditCell cell) const;
    void lay(int index, EruditCell cell, const QString &letter);
    bool layAll(const EruditTiles &tiles);                              // in place of the others; false: a letter is lacking
    void move(int index, EruditCell cell);
    void takeBack(int index);
    void takeAllBack();
    QStringList standing() const;                                       // the rack without what is laid

    void tap(int index);                                                // picks it for laying, or for the exchange
    std::optional<int> selected() const { return m_selected; }

    bool isExchanging() const { return m_isExchanging; }
    void beginExchange();
    void endExchange();
    bool isChosen(int index) const { return m_chosen.contains(index); }
    QStringList chosenLetters() const;                                  // in the order in which they were chosen

    int positionOf(int index) const { return int(m_order.indexOf(index)); }
    int indexAt(int position) const { return m_order.value(position, -1); }
    void reorder(int index, int position);
    bool shuffle(QRandomGenerator &chance);                             // false: there is nothing to shuffle
    qreal wobbleOf(int index) const { return m_wobble.value(index); }   // in radians, from the last shuffle

private:
    QStringList m_rack;
    EruditTiles m_pending;
    QList<int> m_pendingIndices;                // one for each of these
    std::optional<int> m_selected;
    bool m_isExchanging = false;
    QList<int> m_chosen;
    QList<int> m_order;
    QList<qreal> m_wobble;
};
