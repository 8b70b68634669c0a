/*
 * Turns the service's answer into the podium, the sections of rows and the user's own line. The
 * friends are sorted with the user among them; their first three go to the podium and the rest to
 * the rows, followed by the others in the order they came.
 */
#include "leader_table.h"

#include "texts/interface_text.h"

namespace {

constexpr int podiumPlaces = 3;

LeaderRow rowOf(const LeaderboardEntry &entry, int number, std::optional<qint64> myUserId)
{
    // While the user is unknown, nobody matches.
    const bool isMe = entry.user.id == myUserId;
    // The rate is shown rounded but judged exactly: 0.496 reads 50% and still isn't good.
    return {.userId = entry.user.id, .number = number, .name = entry.user.name,
            .title = isMe ? fixedText<"gameYou">() : entry.user.name, .avatarUrl = entry.user.fullAvatarUrl(),
            .line = fixedText<"leadersRecord">().arg(entry.wins).arg(entry.losses),
            .rate = QStringLiteral("%1%").arg(qRound(entry.winRate() * 100)), .isRateGood = entry.winRate() >= 0.5, .isMe = isMe};
}

QList<LeaderboardEntry> friendsByStrength(const LeaderboardData &data, std::optional<qint64> myUserId)
{
    QList<LeaderboardEntry> friends = data.friends;
    // The user is added only if the friends don't hold them already, so nobody appears twice.
    if (data.me && std::ranges::none_of(friends, [&](const LeaderboardEntry &entry) { return entry.user.id == myUserId; }))
        friends << *data.me;
    // Wins count before the rate: 5 wins at 50% stand above 4 at 90%. Equals keep the order they
    // came in.
    std::ranges::stable_sort(friends, std::greater(), [](const LeaderboardEntry &entry) { return std::pair(entry.wins, entry.winRate()); });
    return friends;
}

} // namespace

LeaderTable LeaderTable::of(const LeaderboardData &data, std::optional<qint64> myUserId)
{
    LeaderTable table;
    const QList<LeaderboardEntry> friends = friendsByStrength(data, myUserId);
    const QList<LeaderboardEntry> &best = friends.isEmpty() ? data.others : friends;
    // Two players give second and first; the third place is left out.
    for (const int place : {2, 1, 3}) {
        if (place > best.size())
            continue;
        table.podium << rowOf(best[place - 1], place, myUserId);
        table.podium.last().line = fixedText<"leadersWins">().arg(best[place - 1].wins);
    }

    // Numbers go on from the podium: friends start at index 3, so at number 4. Only the first row
    // carries the heading, and with three friends or fewer the section adds nothing.
    const auto addSection = [&](const QString &heading, const QList<LeaderboardEntry> &entries, int first) {
        for (int index = first; index < entries.size(); ++index) {
            table.rows << rowOf(entries[index], index + 1, myUserId);
            table.rows.last().heading = index == first ? heading.toUpper() : QString();
        }
    };
    addSection(fixedText<"leadersFriends">(), friends, podiumPlaces);
    addSection(fixedText<"leadersOthers">(), data.others, 0);
    if (data.others.isEmpty())
        table.rows << LeaderRow{.heading = fixedText<"leadersOthers">().toUpper(), .hint = fixedText<"leadersNoOthers">()};
    for (int row = 0; row < table.rows.size(); ++row)
        table.rows[row].id = row + 1;

    if (data.me) {
        // The number stays 0, as the rank, if there is one, goes before the record in the line.
        table.me = rowOf(*data.me, 0, myUserId);
        if (data.me->rank)
            table.me.line.prepend(QStringLiteral("#%1 · ").arg(*data.me->rank));
    }
    return table;
}
