#pragma once

#include "erudit_table.h"
#include "rack_letter.h"
#include "rules/erudit_hand.h"
#include "rules/erudit_layout.h"
#include "rules/erudit_verdict.h"
#include "utils/value_rows.h"

// Lays a move: takes letters between the rack and the board, and knows what they would bring. A letter is named by its
// index in the service's rack, wherever it stands or lies. Points are in the board's area, before its zoom.
class EruditRack : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(QAbstractItemModel *letters READ letters CONSTANT)
    Q_PROPERTY(QSizeF boardArea MEMBER m_boardArea WRITE setBoardArea NOTIFY layoutChanged)
    Q_PROPERTY(EruditLayout layout READ layout NOTIFY layoutChanged)
    Q_PROPERTY(bool canDrag READ canDrag NOTIFY changed)
    Q_PROPERTY(bool hasLaid READ hasLaid NOTIFY changed)
    Q_PROPERTY(bool hasSelection READ hasSelection NOTIFY changed)
    Q_PROPERTY(bool isExchanging READ isExchanging NOTIFY changed)
    Q_PROPERTY(bool breaksRule READ breaksRule NOTIFY changed)
    Q_PROPERTY(QVariantList marks READ marks NOTIFY verdictChanged)
    Q_PROPERTY(QVariantMap badge READ badge NOTIFY verdictChanged)
    Q_PROPERTY(QVariantList flights MEMBER m_flights NOTIFY flightsChanged)
    Q_PROPERTY(QStringList alphabet READ alphabet CONSTANT)

public:
    EruditRack(const EruditPorts &ports, EruditTable &table, QObject *parent);

    const EruditHand &hand() const { return m_hand; }
    const EruditVerdict &verdict() const { return m_verdict; }
    QAbstractItemModel *letters() { return &m_letters; }
    void setBoardArea(QSizeF area);
    EruditLayout layout() const { return EruditLayout::fitting(m_boardArea, m_board.size()); }
    bool canDrag() const { return m_table.scene().canPlay() && !isExchanging(); }
    bool hasLaid() const { return !m_hand.pending().isEmpty(); }
    bool hasSelection() const { return m_hand.selected().has_value(); }
    bool isExchanging() const { return m_hand.isExchanging(); }
    bool breaksRule() const { return hasLaid() && !m_verdict.check.ok; }
    QVariantList marks() const;                 // each with its `cells`, and `isWord` or `isSpare` unless it is a better cell
    QVariantMap badge() const;
    static QStringList alphabet();

    bool isBusy() const { return m_isBusy; }    // a move is on its way
    void setBusy(bool isBusy);

    Q_INVOKABLE int letterAt(int position) const { return m_hand.indexAt(position); }
    Q_INVOKABLE void tapLetter(int index);
    Q_INVOKABLE void tapCell(int row, int column);
    Q_INVOKABLE void tapBoard(QPointF point);
    Q_INVOKABLE void dropOnBoard(int index, QPointF point);
    Q_INVOKABLE void dropOnPanel(int index, QPointF point, int position);       // the rack's position below the tile
    Q_INVOKABLE void chooseBlank(const QString &letter);                        // after `blankAsked`
    Q_INVOKABLE void reorder(int index, int position);
    Q_INVOKABLE void takeAllBack();
    Q_INVOKABLE void shuffle();
    Q_INVOKABLE void beginExchange();
    Q_INVOKABLE void endExchange();

    bool flyIn(const EruditTiles &tiles);       // in place of what is laid; false: the rack lacks a letter
    Q_INVOKABLE void land(int index);

signals:
    void changed();
    void layoutChanged();
    void verdictChanged();
    void flightsChanged();
    void blankAsked();
    void shuffled();

private:
    void follow();
    bool canLay(int index, EruditCell cell) const;
    bool isFree(EruditCell cell) const;
    std::optional<EruditCell> dropCell(int index, QPointF point) const;
    void placeFromRack(int index, EruditCell cell);
    void endFlights();
    void afterLaying();
    void judge();
    void publish();

    const EruditPorts &m_ports;
    EruditTable &m_table;
    EruditBoard m_board{{}, 15};
    EruditTiles m_boardTiles;
    EruditHand m_hand;
    EruditVerdict m_verdict;
    ValueRows<RackLetter> m_letters;
    QSizeF m_boardArea;
    bool m_isBusy = false;
    std::optional<std::pair<int, EruditCell>> m_askedBlank;
    QVariantList m_flights;
    QSet<int> m_flying;
    Timer m_judgingAgain;
};
