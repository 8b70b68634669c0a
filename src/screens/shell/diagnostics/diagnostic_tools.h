#pragma once

#include "utils/turns.h"
#include "widgets/engine/engine_object.h"

#include <QCoroTask>

class SessionProviders;

// What a developer can switch on in the running program. Whether the two aids over the window are shown is remembered.
class DiagnosticTools : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool isLogButtonShown READ isLogButtonShown NOTIFY changed)
    Q_PROPERTY(bool isFrameMonitorShown READ isFrameMonitorShown NOTIFY changed)
    Q_PROPERTY(bool writesThroughOutbox READ writesThroughOutbox NOTIFY changed)
    Q_PROPERTY(bool readsFromStreams READ readsFromStreams NOTIFY changed)

public:
    explicit DiagnosticTools(SessionProviders &providers);
    static DiagnosticTools *create(QQmlEngine *engine, QJSEngine *) { return engineObject<DiagnosticTools>(engine); }

    bool isLogButtonShown() const { return m_isLogButtonShown; }
    bool isFrameMonitorShown() const { return m_isFrameMonitorShown; }
    bool writesThroughOutbox() const;
    bool readsFromStreams() const;

    // These answer what is the case now.
    Q_INVOKABLE bool toggleLogButton();
    Q_INVOKABLE bool toggleFrameMonitor();

    Q_INVOKABLE int logLength() const;
    Q_INVOKABLE void clearLog();
    Q_INVOKABLE void exportLog();
    Q_INVOKABLE void runEchoProbe();                // these three report to the log
    Q_INVOKABLE void runOutboxProbe();
    Q_INVOKABLE void runMessagesProbe();
    Q_INVOKABLE void toggleOutbox();
    Q_INVOKABLE void toggleStreams();

signals:
    void changed();
    void logNotExported();

private:
    bool toggle(bool &flag, const QString &key);
    QCoro::Task<> writeLog();

    SessionProviders &m_providers;
    bool m_isLogButtonShown;
    bool m_isFrameMonitorShown;
    Turns m_life;
};
