/*
 * Keeps lines of text about each player's moves from two sources: observe() infers them from how
 * scores change between states, setServerMoves() formats a given list. Once a list is set,
 * linesOf() answers from it alone, even for a player it has no moves of.
 */
#include "erudit_move_log.h"

#include "texts/interface_text.h"
#include "utils/json.h"

namespace {

QString scoreLine(const QStringList &words, qint64 points)
{
    // Gives "мель, кот 12" with words and "+12" without.
    return (words.isEmpty() ? QStringLiteral("+") : words.join(u", ").toLower() + u' ') + QString::number(points);
}

QString lastMoveLine(const EruditState &state, int points)
{
    QStringList words;
    for (const EruditMoveWord &word : state.lastMoveWords)
        words.append(word.word);
    return scoreLine(words, points);
}

QString lineOf(const QJsonObject &move)
{
    const QString action = json::text(move.value("action"));
    if (action == u"pass")
        return fixedText<"eruditLogPass">();
    if (action == u"exchange")
        return fixedText<"eruditLogExchange">();
    if (action == u"surrender")
        return fixedText<"eruditLogSurrender">();
    QStringList words;
    for (const QJsonValue item : move.value("words").toArray()) {
        // A word comes either as a plain string or as an object that holds it; anything else is
        // skipped.
        if (const QJsonValue word = item.isObject() ? item["word"] : item; word.isString())
            words.append(word.toString());
    }
    return scoreLine(words, json::looseInt(json::firstOf(move, {"total", "score"})).value_or(0));
}

} // namespace

void EruditMoveLog::observe(const EruditState &state)
{
    const EruditPlayer *mover = state.player(state.lastMoveUserId);
    // The first state has no earlier scores to compare with, so its last move is taken at the
    // score the state itself gives.
    if (!m_lastScores) {
        m_lastScores.emplace();
        if (mover && !state.lastMoveWords.isEmpty())
            m_seen[mover->userId].append(lastMoveLine(state, state.lastMoveScore()));
    } else if (!mover) {
        return;
    } else if (const int gained = mover->score - m_lastScores->value(mover->userId, mover->score)) {
        // A state seen twice gains 0 and adds no line; a rise from 42 to 51 adds one with 9. A
        // player without an earlier score counts as having gained nothing.
        m_seen[mover->userId].append(lastMoveLine(state, gained));
    }
    for (const EruditPlayer &player : state.players)
        m_lastScores->insert(player.userId, player.score);
}

void EruditMoveLog::setServerMoves(const QList<QJsonObject> &moves)
{
    // Starts afresh, so a list that is set again doesn't double the lines; those who gave up stay
    // remembered.
    m_told.emplace();
    for (const QJsonObject &move : moves) {
        const auto userId = json::strictNumber(move.value("user_id"));
        if (!userId)
            continue;
        (*m_told)[qint64(*userId)].append(lineOf(move));
        if (json::text(move.value("action")) == u"surrender")
            m_givenUp.insert(qint64(*userId));
    }
}

QStringList EruditMoveLog::linesOf(qint64 userId) const
{
    return (m_told ? *m_told : m_seen).value(userId);
}
