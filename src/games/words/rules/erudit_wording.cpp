#include "erudit_wording.h"

#include "services/transport/api_exception.h"
#include "texts/interface_text.h"
#include "utils/json.h"
#include "utils/plural.h"

#include <QRegularExpression>

namespace {

const QString unknownWordCode = QStringLiteral("word_not_in_dictionary");

QString prompt(const EruditScene &scene)
{
    const EruditState &state = scene.state;
    if (!scene.isMyTurn())
        return fixedText<"eruditTurnOf">().arg(scene.nameOf(state.currentTurnUserId, fixedText<"eruditOpponent">())) + u'…';
    if (state.passStreak >= scene.playerCount())
        return fixedText<"eruditPasses">().arg(state.passStreak).arg(2 * scene.playerCount());
    return state.board.isEmpty() ? fixedText<"eruditBeginAtCentre">() : fixedText<"eruditMakeWord">();
}

QString worthOf(const EruditVerdict &verdict)
{
    const QString word = lettersOf(verdict.shownWord());
    const QString points = russianPlural(verdict.score, fixedText<"eruditPointsOne">(), fixedText<"eruditPointsFew">(),
                                         fixedText<"eruditPointsMany">()).arg(verdict.score);
    return verdict.dictOk ? fixedText<"eruditWordExists">().arg(word) + u' ' + points : fixedText<"eruditWordWorth">().arg(word, points);
}

QString missingOf(const EruditVerdict &verdict)
{
    const QStringList words = verdict.formedWords();
    const QString form = words.size() == 1 ? fixedText<"eruditWordMissing">() : fixedText<"eruditWordsMissing">();
    const QString line = form.arg(words.join(fixedText<"eruditBetweenWords">()));
    return verdict.fix.text.isEmpty() ? line : line + " · " + verdict.fix.text;
}

QString refusedWordOf(const QJsonObject &body, const QString &message, const QStringList &formedWords)
{
    if (const QString named = body.value("rejected_word").toString().trimmed(); !named.isEmpty())
        return named.toUpper();
    static const QRegularExpression word(QStringLiteral("[А-ЯЁ]{2,}"));
    for (const QRegularExpressionMatch &match : word.globalMatch(message.toUpper())) {
        if (formedWords.contains(match.captured()))
            return match.captured();
    }
    return formedWords.value(0);
}

} // namespace

QString statusLine(const EruditScene &scene, const EruditHand &hand, const EruditVerdict &verdict, bool isSearchingHint)
{
    if (scene.isFinished())
        return scene.outcome();
    if (hand.isExchanging())
        return fixedText<"eruditExchangeEndsTurn">();
    if (isSearchingHint)
        return fixedText<"eruditSearching">();
    if (hand.pending().isEmpty())
        return prompt(scene);
    if (!verdict.check.ok)
        return verdict.check.error;
    return verdict.dictOk == false ? missingOf(verdict) : worthOf(verdict);
}

QString loadFailureText(std::optional<int> status, bool isSpectator)
{
    if (status == 403)
        return isSpectator ? fixedText<"eruditClosedToWatchers">() : fixedText<"eruditNotMyGame">();
    if (status == 404)
        return fixedText<"eruditNotFound">();
    if (status == 401)
        return fixedText<"eruditSignInAgain">();
    return fixedText<"eruditNotLoaded">() + (status ? QStringLiteral(" (%1)").arg(*status) : QString());
}

MoveRefusal MoveRefusal::of(const ApiException &refusal, const QStringList &formedWords)
{
    static const QRegularExpression bareCode(QStringLiteral("^[a-z_]+$"));
    const QJsonObject body = refusal.body.value_or(QJsonObject());
    const QString message = refusal.message.trimmed();
    const bool isAboutWord = message == unknownWordCode || body.value("code") == unknownWordCode || body.value("rejected_word").isString();
    if (refusal.status == 422 && (isAboutWord || !bareCode.match(message).hasMatch()))
        return {.unknownWord = refusedWordOf(body, message, formedWords)};
    const QJsonValue code = json::firstOf(body, {"code", "error"});
    return {.text = humanMoveError(code.isUndefined() ? message : code.toVariant().toString().trimmed())};
}

QString humanMoveError(const QString &code)
{
    static const QHash<QString, QString> texts{
        {"move_must_intersect", fixedText<"eruditMustCross">()},
        {"first_move_must_cross_center", fixedText<"eruditMissesCentre">()},
        {"not_in_line", fixedText<"eruditNotInLine">()},
        {"gap_in_word", fixedText<"eruditGap">()},
        {"word_too_short", fixedText<"eruditTooShort">()},
        {"out_of_board", fixedText<"eruditOffBoard">()},
        {"empty_move", fixedText<"eruditEmptyMove">()},
        {"too_many_tiles", fixedText<"eruditTooManyTiles">()},
        {"duplicate_cell", fixedText<"eruditDuplicateCell">()},
        {"bad_letter", fixedText<"eruditBadLetter">()},
        {"bag_too_small", fixedText<"eruditBagTooSmall">()},
        {"wrong_game_type", fixedText<"eruditWrongGame">()},
        {"tiles_not_in_rack", fixedText<"eruditNotInRack">()},
        {"not_your_turn", fixedText<"eruditNotMyTurn">()},
        {"cell_occupied", fixedText<"eruditCellTaken">()},
        {"game_not_active", fixedText<"eruditNotActive">()},
        {"not_a_player", fixedText<"eruditNotAPlayer">()},
        {"not_a_chat_member", fixedText<"eruditNotInChat">()},
        {"not_enough_coins", fixedText<"eruditNoCoins">()},
        {unknownWordCode, fixedText<"eruditNotInDictionary">()},
    };
    const bool isCode = !code.isEmpty() && !code.contains(u' ');
    return texts.value(code, (isCode ? fixedText<"eruditMoveRefusedCode">() : fixedText<"eruditMoveRefused">()).arg(code));
}
