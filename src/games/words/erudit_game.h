/*
 * Owns the parts of a word game's page as plain members and hands them to QML as constant
 * pointers. They are built together with the page, while the ports are still empty. QML then calls
 * classBegin, which fills the ports, sets the properties, and calls componentComplete, which opens
 * the game.
 */
#pragma once

#include "erudit_hints.h"
#include "erudit_moves.h"

#include <QQmlParserStatus>

// One word game on its page, for a player, for somebody who watches, or as the demo.
class EruditGame : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(qint64 gameId MEMBER gameId)                         // these four are read once
    Q_PROPERTY(qint64 chatId MEMBER chatId)
    Q_PROPERTY(qint64 myUserId MEMBER myUserId)
    Q_PROPERTY(bool spectator MEMBER spectator)
    Q_PROPERTY(bool isSeen MEMBER m_isSeen WRITE setSeen)
    Q_PROPERTY(EruditTable *table READ table CONSTANT)
    Q_PROPERTY(EruditRack *rack READ rack CONSTANT)
    Q_PROPERTY(EruditHints *hints READ hints CONSTANT)
    Q_PROPERTY(EruditMoves *moves READ moves CONSTANT)
    Q_PROPERTY(QString statusLine READ statusLine NOTIFY changed)
    Q_PROPERTY(QString mainLabel READ mainLabel NOTIFY changed)     // of the button that plays
    Q_PROPERTY(bool canPressMain READ canPressMain NOTIFY changed)
    Q_PROPERTY(bool canArrange READ canArrange NOTIFY changed)      // take back, shuffle, or end the exchange
    Q_PROPERTY(QVariantList shownWord READ shownWord NOTIFY changed)
    Q_PROPERTY(bool isMuted READ isMuted NOTIFY changed)

public:
    explicit EruditGame(QObject *parent = nullptr);

    qint64 gameId = -1;
    qint64 chatId = 0;
    qint64 myUserId = 0;
    bool spectator = false;

    // Assigns into the existing member: hints and moves keep references to m_ports, so they work
    // with the new ports at once.
    void setPorts(const EruditPorts &ports) { m_ports = ports; }
    void open();
    void setSeen(bool isSeen);

    EruditTable *table() { return &m_table; }
    EruditRack *rack() { return &m_rack; }
    EruditHints *hints() { return &m_hints; }
    EruditMoves *moves() { return &m_moves; }

    QString statusLine() const;
    QString mainLabel() const;
    bool canPressMain() const;
    // Needs neither a chosen letter nor a good verdict, unlike canPressMain.
    bool canArrange() const { return m_table.scene().canPlay() && !m_rack.isBusy(); }
    QVariantList shownWord() const;             // in the question before it is played
    bool isMuted() const;
    Q_INVOKABLE void toggleSound();

    void classBegin() override;
    void componentComplete() override { open(); }

signals:
    void changed();

private:
    EruditPorts m_ports;
    bool m_isSeen = true;
    // The order of these members matters: the later ones are given references to earlier ones, so
    // they must be built after them and destroyed before them. They name the page as their parent,
    // but as members they are gone before QObject's destructor deletes its children.
    EruditTable m_table{m_ports, this};
    EruditRack m_rack{m_ports, m_table, this};
    EruditHints m_hints{m_ports, m_table, m_rack, this};
    EruditMoves m_moves{m_ports, m_table, m_rack, this};
};
