#pragma once

#include <QProcess>
#include <QTemporaryDir>

// A session bus of the test's own, on which nothing runs but what the test starts. It must be made before the
// program first uses the bus, and there can be one a process.
class PrivateBus
{
public:
    PrivateBus();
    ~PrivateBus();

    bool isRunning() const { return m_daemon.state() == QProcess::Running; }
    bool startKeyring();               // false when the machine has none to start
    void stopKeyring();

private:
    QTemporaryDir m_folder;
    QProcess m_daemon;
    QProcess m_keyring;
};
