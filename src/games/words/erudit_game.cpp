/*
 * Joins the table, rack, hints and moves of one game into a page, and works out what needs several
 * of them: the status line, the main button and the sound. QML calls classBegin before it sets the
 * properties, so only the ports are fetched there; the ids are first used in open, from
 * componentComplete. Changes of the table and the hints are passed on as the page's one changed
 * signal.
 */
#include "erudit_game.h"

#include "providers/session_providers.h"
#include "rules/erudit_wording.h"
#include "services/games/chiptune.h"
#include "services/games/erudit_dictionary.h"
#include "texts/interface_text.h"
#include "tile_in_qml.h"
#include "utils/background.h"

EruditGame::EruditGame(QObject *parent) : QObject(parent)
{
    connect(&m_hints, &EruditHints::changed, this, &EruditGame::changed);       // they follow the rack
    connect(&m_table, &EruditTable::changed, this, &EruditGame::changed);
}

void EruditGame::classBegin()
{
    SessionProviders &providers = *engineObject<SessionProviders>(qmlEngine(this));
    setPorts({&providers.games, &providers.nicknames, engineObject<AppToast>(qmlEngine(this))});
}

void EruditGame::open()
{
    // The table does not wait for the words: the rack judges again once they are there.
    inBackground(m_ports.games->dictionary.ensureLoaded());
    m_table.open(gameId, chatId, myUserId, spectator);
}

void EruditGame::setSeen(bool isSeen)
{
    m_isSeen = isSeen;
    m_table.setSeen(isSeen);
}

QString EruditGame::statusLine() const
{
    return ::statusLine(m_table.scene(), m_rack.hand(), m_rack.verdict(), m_hints.isBusy());
}

QString EruditGame::mainLabel() const
{
    if (m_rack.isExchanging())
        return fixedText<"eruditExchangeCount">().arg(m_rack.hand().chosenLetters().size());
    return m_rack.verdict().check.ok ? fixedText<"eruditPlayFor">().arg(m_rack.verdict().score) : fixedText<"eruditPlay">();
}

bool EruditGame::canPressMain() const
{
    if (!m_table.scene().canAct() || m_rack.isBusy())
        return false;
    return m_rack.isExchanging() ? !m_rack.hand().chosenLetters().isEmpty() : !m_rack.verdict().isBad();
}

QVariantList EruditGame::shownWord() const
{
    return tilesInQml(m_rack.verdict().shownWord());
}

bool EruditGame::isMuted() const
{
    return m_ports.games->chiptune.muted();
}

void EruditGame::toggleSound()
{
    m_ports.games->chiptune.setMuted(!isMuted());
    // isMuted is read again after the switch, so the toast names the new state.
    m_ports.tell(isMuted() ? fixedText<"eruditMuted">() : fixedText<"eruditUnmuted">());
    emit changed();
}
