#pragma once

#include "erudit_rack.h"

class ApiException;

// What the user sends: a word, an exchange or a pass, one at a time, and the ways out of a game and into the next.
class EruditMoves : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(bool isRematching MEMBER m_isRematching NOTIFY rematchingChanged)

public:
    EruditMoves(const EruditPorts &ports, EruditTable &table, EruditRack &rack, QObject *parent)
        : QObject(parent), m_ports(ports), m_table(table), m_rack(rack) {}

    Q_INVOKABLE void playWord();
    Q_INVOKABLE void exchange();
    Q_INVOKABLE void pass();
    Q_INVOKABLE void surrender();
    Q_INVOKABLE void cancelGathering();
    Q_INVOKABLE void rematch();

signals:
    void rematchingChanged();
    void cancelled();
    void nextGameFound(qint64 gameId, qint64 chatId, bool isSeaBattle);

private:
    // What is said when a request fails. Without words of its own a case gets those of the next.
    struct Excuses
    {
        QString tooDear;
        QString refused;                        // may have a place for the service's message
        QString lost;
    };

    QCoro::Task<> submitWord(EruditTiles tiles);
    void celebrate(const EruditTiles &tiles);
    void tellRefusal(const ApiException &refusal, const QStringList &formedWords);
    void tellUnknownWord(const QString &word);
    QCoro::Task<> submitTurn(QCoro::Task<> request, Excuses excuses);
    QCoro::Task<> submitSurrender();
    QCoro::Task<> giveUp();
    QCoro::Task<> submitCancel();
    QCoro::Task<bool> succeeds(QCoro::Task<> request, Excuses excuses);     // false, too, once the page is gone
    QCoro::Task<> createRematch();
    QCoro::Task<> joinRunningGame(qint64 chatId);
    void setRematching(bool isRematching);

    const EruditPorts &m_ports;
    EruditTable &m_table;
    EruditRack &m_rack;
    bool m_isRematching = false;
    Turns m_life;
};
