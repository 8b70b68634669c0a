#pragma once

#include "models/games/erudit_state.h"

#include <QHash>

// Who has played what: as the service tells it, and until then as far as it could be seen from the scores.
class EruditMoveLog
{
public:
    void observe(const EruditState &state);
    void setServerMoves(const QList<QJsonObject> &moves);

    QStringList linesOf(qint64 userId) const;
    bool hasGivenUp(qint64 userId) const { return m_givenUp.contains(userId); }     // as the service tells it

private:
    using Lines = QHash<qint64, QStringList>;

    Lines m_seen;
    std::optional<Lines> m_told;
    QSet<qint64> m_givenUp;
    std::optional<QHash<qint64, int>> m_lastScores;         // absent before the first state
};
