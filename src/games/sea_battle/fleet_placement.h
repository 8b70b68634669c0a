/*
 * Declares the model behind the placement page: it owns the draft, the mark for a refused cell and
 * the progress of sending. The board and the buttons change the draft through edit, and all of
 * them follow the one changed signal.
 */
#pragma once

#include "games/hub/game_model.h"
#include "rules/fleet_draft.h"
#include "utils/timer.h"

#include <QCoroTask>

// The user places a fleet and sends it. Nothing of it is kept before that.
class FleetPlacement : public GameModel
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qint64 gameId MEMBER m_gameId)
    Q_PROPERTY(QList<int> tray READ tray NOTIFY changed)                    // how many are left, by their length
    Q_PROPERTY(int trayPick READ trayPick NOTIFY changed)
    Q_PROPERTY(bool hasSelection READ hasSelection NOTIFY changed)
    Q_PROPERTY(bool isComplete READ isComplete NOTIFY changed)
    Q_PROPERTY(bool isSending MEMBER m_isSending NOTIFY changed)
    Q_PROPERTY(bool isSent MEMBER m_isSent NOTIFY changed)

public:
    const FleetDraft &draft() const { return m_draft; }
    std::optional<QPoint> refusedCell() const { return m_refusedCell; }
    QList<int> tray() const;
    int trayPick() const { return m_draft.trayPick(); }
    // A negative index means that no ship is selected.
    bool hasSelection() const { return m_draft.selected() >= 0; }
    bool isComplete() const { return m_draft.isComplete(); }

    // The change works on the draft itself and is dropped while a fleet is being sent.
    void edit(const std::function<void(FleetDraft &)> &change);
    void tap(QPoint cell);
    Q_INVOKABLE void pick(int length) { edit([length](FleetDraft &draft) { draft.pick(length); }); }
    Q_INVOKABLE void shuffle() { edit(&FleetDraft::shuffle); }
    Q_INVOKABLE void turn() { edit(&FleetDraft::turn); }
    Q_INVOKABLE void remove() { edit(&FleetDraft::remove); }
    Q_INVOKABLE void send(bool acceptsNeutral);

private:
    void flash(std::optional<QPoint> cell);
    QCoro::Task<> submit(bool acceptsNeutral);
    QCoro::Task<bool> isPlacingOver();

    qint64 m_gameId = 0;
    FleetDraft m_draft;
    // Set for a moment after a tap that the draft turned down, empty otherwise.
    std::optional<QPoint> m_refusedCell;
    Timer m_flashing;
    // Locks the draft. It stays true after success and is cleared after failure, so that the fleet
    // can be changed and sent again.
    bool m_isSending = false;
    bool m_isSent = false;
};
