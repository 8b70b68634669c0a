#include "game_row.h"

#include "game_colors.h"
#include "game_model.h"
#include "games/notebook/notebook_palette.h"
#include "texts/interface_text.h"

namespace {

struct Kind
{
    QString emoji;
    QString name;
    QString gathering;
    QString running;
};

Kind kindOf(const TrackedGame &game)
{
    if (game.isErudit())
        return {QStringLiteral("🦉"), fixedText<"gameErudit">(), fixedText<"pillGatheringErudit">(), fixedText<"pillRunningErudit">()};
    if (game.type == gameAnswer::seaBattle)
        return {QStringLiteral("⚓"), fixedText<"gameSeaBattle">(), fixedText<"pillGatheringSea">(), fixedText<"pillRunningSea">()};
    return {QStringLiteral("🎲"), fixedText<"gameUnknown">(), fixedText<"hubGathering">(), fixedText<"pillRunning">()};
}

GameRow rowOf(const TrackedGame &game, std::optional<qint64> myUserId)
{
    return {.id = game.id, .chatId = game.chatId, .type = game.type, .emoji = kindOf(game).emoji,
            .pen = NotebookPalette::pen(game.currentTurnColorIndex()), .isActive = game.isActive(),
            .isMyMove = game.isTurnOf(myUserId), .isInvitation = game.invitedPending};
}

} // namespace

GameRow GameRow::inHub(const TrackedGame &game, const ChatPtr &chat, std::optional<qint64> myUserId)
{
    GameRow row = rowOf(game, myUserId);
    row.title = game.isErudit() ? fixedText<"gameErudit">() : fixedText<"gameSeaBattle">();
    if (chat && chat->isPersonal())
        row.title = fixedText<"hubGameWith">().arg(row.title, chat->displayNameFor(myUserId));
    else if (chat)
        row.title = fixedText<"hubGameIn">().arg(row.title, chat->displayName());

    if (row.isMyMove)
        row.line = fixedText<"hubYourMove">();
    else if (row.isActive)
        row.line = fixedText<"hubMoveOf">().arg(memberName(chat, game.currentTurnUserId, fixedText<"gameOpponentInLine">()));
    else
        row.line = row.isInvitation ? fixedText<"hubInvited">() : fixedText<"hubGathering">();
    return row;
}

GameRow GameRow::inPill(const TrackedGame &game, const ChatPtr &chat, std::optional<qint64> myUserId)
{
    const Kind kind = kindOf(game);
    GameRow row = rowOf(game, myUserId);
    row.title = kind.name;
    if (game.currentTurnColorIndex() < 0)
        row.pen = GameColors::unknownPlayer();

    const bool isPlayer = game.playerIds.isEmpty() || (myUserId && game.playerIds.contains(*myUserId));
    if (!isPlayer)
        row.line = row.isActive ? fixedText<"pillHaveALook">().arg(kind.running) : fixedText<"hubGathering">();
    else if (!row.isActive)
        row.line = kind.gathering;
    else if (row.isMyMove)
        row.line = fixedText<"pillYourMove">();
    else if (game.currentTurnUserId)
        row.line = fixedText<"hubMoveOf">().arg(memberName(chat, game.currentTurnUserId, fixedText<"gamePlayerInLine">()));
    else
        row.line = kind.running;
    return row;
}

QList<GameRow> duelRows(const QList<GameRow::ChatPtr> &chats, std::optional<qint64> myUserId)
{
    QList<GameRow> rows;
    QSet<qint64> offered;
    for (const GameRow::ChatPtr &chat : chats) {
        const auto peer = std::ranges::find_if(chat->members, [&](const User &member) { return member.id != myUserId && !member.isDeleted; });
        if (!chat->isPersonal() || chat->isBroadcast || peer == chat->members.end() || offered.contains(peer->id))
            continue;
        offered.insert(peer->id);
        rows << GameRow{chat->id, peer->name, peer->fullAvatarUrl()};
    }
    return rows;
}
