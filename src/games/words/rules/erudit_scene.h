#pragma once

#include "models/games/erudit_state.h"

#include <QHash>
#include <QObject>
#include <QVariantMap>

// A game as one person sees it: what they may do, and what stands around the board.
struct EruditScene
{
    Q_GADGET
    Q_PROPERTY(bool isLoaded MEMBER isLoaded)
    Q_PROPERTY(bool isSpectator READ isSpectator)
    Q_PROPERTY(bool isGathering READ isGathering)
    Q_PROPERTY(bool isFinished READ isFinished)
    Q_PROPERTY(bool canPlay READ canPlay)
    Q_PROPERTY(bool canAct READ canAct)
    Q_PROPERTY(bool canExchange READ canExchange)
    Q_PROPERTY(bool canSurrender READ canSurrender)
    Q_PROPERTY(bool canCancel READ canCancel)
    Q_PROPERTY(bool canRematch READ canRematch)
    Q_PROPERTY(int playerCount READ playerCount)
    Q_PROPERTY(int turnIndex READ turnIndex)
    Q_PROPERTY(QString bagLine READ bagLine)
    Q_PROPERTY(QString lettersLeft READ lettersLeft)
    Q_PROPERTY(QString turnBanner READ turnBanner)
    Q_PROPERTY(QString gatheringLine READ gatheringLine)
    Q_PROPERTY(QString awaitedLine READ awaitedLine)
    Q_PROPERTY(QString spectatorLine READ spectatorLine)
    Q_PROPERTY(QString balanceLine READ balanceLine)
    Q_PROPERTY(QString exchangeNote READ exchangeNote)
    Q_PROPERTY(QString finaleTitle READ finaleTitle)
    Q_PROPERTY(QString rewardLine READ rewardLine)

public:
    qint64 myUserId = 0;
    bool isDemo = false;
    bool isOpenedToWatch = false;
    bool hasGivenUp = false;                    // the others may play on
    bool isLoaded = false;
    EruditState state;
    QHash<qint64, QString> nicknames;
    std::optional<qint64> coinsAfterHint;       // newer than those of the state

    bool isSpectator() const { return isOpenedToWatch || (hasGivenUp && !isFinished()) || (isLoaded && !state.player(myUserId)); }
    bool isAwaited() const;                     // the others wait for this player's yes
    bool isGathering() const { return state.isGathering(); }
    bool isFinished() const { return state.isFinished(); }
    bool isMyTurn() const { return isLoaded && state.currentTurnUserId == myUserId; }
    bool canPlay() const { return isLoaded && !isSpectator() && !isFinished() && !isGathering(); }     // lay tiles, also out of turn
    bool canAct() const { return canPlay() && isMyTurn(); }
    bool canExchange() const;
    bool canSurrender() const { return !isDemo && !isFinished(); }
    bool canCancel() const { return !isDemo && state.creatorId == myUserId; }
    bool canRematch() const { return !isDemo && !isSpectator(); }
    std::optional<qint64> coins() const { return coinsAfterHint ? coinsAfterHint : state.coins; }
    QString position() const;                   // the same for as long as the best moves are

    QString nameOf(std::optional<qint64> userId, const QString &fallback) const;
    int playerCount() const { return int(state.players.size()); }
    int turnIndex() const;                      // among the players; -1: nobody is to move
    Q_INVOKABLE QVariantMap chip(int index) const;          // of a player, in the header
    Q_INVOKABLE QString columnTitle(int index) const;       // in the list of moves

    QString bagLine() const;
    QString lettersLeft() const;
    QString turnBanner() const;
    QString gatheringLine() const;
    QString awaitedLine() const;
    QString spectatorLine() const;
    QString balanceLine() const;
    QString exchangeNote() const;

    QString outcome() const;                    // of a game that is over, below the rack
    QString finaleTitle() const;
    QString rewardLine() const;
    Q_INVOKABLE QVariantMap medallion(int place) const;     // by score, the highest first
};
