#pragma once

#include "erudit_rack.h"
#include "rules/erudit_solver.h"

// The best moves for the rack: searched here, paid once for each position, and then laid one by one as the user likes.
class EruditHints : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(bool canAsk READ canAsk NOTIFY changed)
    Q_PROPERTY(QString note READ note NOTIFY changed)               // what asking costs
    Q_PROPERTY(bool isOnBoard READ isOnBoard NOTIFY changed)        // the one that was shown last, as it was laid
    Q_PROPERTY(bool hasOthers READ hasOthers NOTIFY changed)
    Q_PROPERTY(QString line READ line NOTIFY changed)

public:
    EruditHints(const EruditPorts &ports, EruditTable &table, EruditRack &rack, QObject *parent);

    bool isBusy() const { return m_isBusy; }
    bool canAsk() const { return m_table.scene().canAct() && !m_isBusy; }
    QString note() const;
    bool isOnBoard() const;
    bool hasOthers() const { return m_hints.size() > 1; }
    QString line() const;

    Q_INVOKABLE void ask();
    Q_INVOKABLE void step(int by);

signals:
    void changed();

private:
    bool arePaid() const { return !m_hints.isEmpty() && m_position == m_table.scene().position(); }
    QCoro::Task<> buy(WordList words);
    QCoro::Task<QList<EruditHint>> search(WordList words);
    QCoro::Task<bool> pay(QString position);
    void setBusy(bool isBusy);

    const EruditPorts &m_ports;
    EruditTable &m_table;
    EruditRack &m_rack;
    QList<EruditHint> m_hints;
    QString m_position;                         // that they are for
    int m_index = 0;
    bool m_isBusy = false;
    Turns m_life;
};
