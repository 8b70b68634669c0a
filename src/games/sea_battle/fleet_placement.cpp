/*
 * Passes every change to the draft through edit, which refuses it during sending and reports only
 * real differences. send starts a background task that submits the ships; if that fails, it asks
 * the service whether a fleet is still awaited before it reports a failure.
 */
#include "fleet_placement.h"

#include "rules/battle_state.h"
#include "services/games/sea_battle_service.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/json.h"

using namespace std::chrono_literals;

QList<int> FleetPlacement::tray() const
{
    // Indexed by length, so the first entry of fleetLengths must be the longest. With a longest of
    // 4 there are five counts.
    QList<int> counts(fleetLengths.first() + 1);
    for (const int length : m_draft.tray())
        ++counts[length];
    return counts;
}

// What is on its way to the service stays as it is shown.
void FleetPlacement::edit(const std::function<void(FleetDraft &)> &change)
{
    if (m_isSending)
        return;
    const FleetDraft before = m_draft;
    change(m_draft);
    if (m_draft != before)
        emit changed();
}

void FleetPlacement::tap(QPoint cell)
{
    edit([&](FleetDraft &draft) {
        if (draft.tap(cell))
            return;
        // A refused tap may leave the draft as it was, so flash emits changed itself.
        flash(cell);
        m_flashing.start(350ms, [this] { flash(std::nullopt); });
    });
}

void FleetPlacement::flash(std::optional<QPoint> cell)
{
    m_refusedCell = cell;
    emit changed();
}

void FleetPlacement::send(bool acceptsNeutral)
{
    // A drag still under way is ended before completeness is judged.
    edit(&FleetDraft::endDrag);
    if (isComplete() && !m_isSending)
        inBackground(submit(acceptsNeutral));
}

QCoro::Task<> FleetPlacement::submit(bool acceptsNeutral)
{
    const Turn open = life();
    m_isSending = true;
    emit changed();
    bool isSent = false;
    try {
        co_await games().seaBattle.submitPlacement(m_gameId, json::array(m_draft.ships()), acceptsNeutral);
        isSent = true;
    } catch (const std::exception &error) {
        logFailure("placement submit failed", error);
    }
    // Asked here because a catch block cannot contain co_await. The life of the page is checked
    // after each wait, before the state is touched.
    if (!isSent && open.isCurrent())
        isSent = co_await isPlacingOver();
    if (!open.isCurrent())
        co_return;
    m_isSending = m_isSent = isSent;        // busy until the battle takes the page's place
    if (!isSent)
        tellFailure(fixedText<"fleetNotSent">());
    emit changed();
}

// A fleet whose answer was lost may have counted, or the game was cancelled: then every further try is refused.
QCoro::Task<bool> FleetPlacement::isPlacingOver()
{
    const std::optional<qint64> me = games().myUserId();
    try {
        const QJsonObject answer = co_await games().seaBattle.getState(m_gameId);
        co_return !BattleState::fromJson(answer).awaitsFleetOf(me);
    } catch (const std::exception &error) {
        logFailure("game not read", error);
    }
    // If the state can't be read, placing counts as still open, so the user may try again.
    co_return false;
}
