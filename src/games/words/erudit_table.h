#pragma once

#include "erudit_ports.h"
#include "rules/erudit_move_log.h"
#include "rules/erudit_scene.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QtQml/qqmlregistration.h>

// The game as the service has it, kept fresh while its page is open, and what has happened in it.
class EruditTable : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(EruditScene scene READ scene NOTIFY changed)
    Q_PROPERTY(QString error READ error NOTIFY changed)                     // in place of a game that was never loaded
    Q_PROPERTY(QVariantList celebrating READ celebrating NOTIFY celebratingChanged)
    Q_PROPERTY(bool movesOpen READ movesOpen WRITE setMovesOpen NOTIFY movesChanged)
    Q_PROPERTY(QVariantList moves READ moves NOTIFY movesChanged)           // the lines of each player

public:
    EruditTable(const EruditPorts &ports, QObject *parent) : QObject(parent), m_ports(ports) {}

    void open(qint64 gameId, qint64 chatId, qint64 myUserId, bool isToWatch);       // a negative game is the demo
    void setSeen(bool isSeen);                  // else only events make it look again
    QCoro::Task<> refresh();                    // never fails
    QCoro::Task<> fetchMoves();                 // neither
    void close();                               // nothing that happens from now on is shown

    qint64 gameId() const { return m_gameId; }
    const EruditScene &scene() const { return m_scene; }
    const QString &error() const { return m_error; }
    void apply(const EruditState &state);
    void setCoins(qint64 coins);
    void watch();                               // the user has given up

    QVariantList celebrating() const;
    void celebrate(const EruditTiles &tiles);

    bool movesOpen() const { return m_movesOpen; }
    void setMovesOpen(bool isOpen);
    QVariantList moves() const;

signals:
    void changed();
    void applied();                             // a state, before `changed`
    void gaveUp();                              // known from now on, perhaps long after it was done
    void celebratingChanged();
    void movesChanged();

private:
    void poll();
    void fail(const std::exception &failure);
    void readNicknames();
    void showLastMoveSoon();
    void soundEnd();
    QCoro::Task<> accept();

    const EruditPorts &m_ports;
    qint64 m_gameId = 0;
    EruditScene m_scene;
    QString m_error;
    EruditMoveLog m_log;
    EruditTiles m_celebrating;
    bool m_movesOpen = false;
    bool m_areMovesKnown = false;               // those from before the page was opened
    bool m_isSeen = true;
    bool m_hasEnded = false;
    bool m_isEndUnheard = false;                // it sounds once the page is seen
    milliseconds m_openedAt{0};
    int m_asked = 0;                            // readings are numbered: none replaces a later one
    int m_answered = 0;
    int m_askedBeforeCoins = 0;
    Timer m_polling;
    Timer m_lastMoveDue;
    Timer m_celebrationEnd;
    Turns m_moveFetches;
    Turns m_life;
};
