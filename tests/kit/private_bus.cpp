#include "private_bus.h"

#include "waiting.h"

#include <QDBusConnection>
#include <QDBusConnectionInterface>
#include <QFile>
#include <QStandardPaths>
#include <QTest>

PrivateBus::PrivateBus()
{
    QFile config(m_folder.filePath("bus.conf"));
    if (!config.open(QIODevice::WriteOnly))
        return;
    config.write("<busconfig><type>session</type><listen>unix:dir=" + m_folder.path().toUtf8() + "</listen>"
                 "<policy context='default'><allow send_destination='*' eavesdrop='true'/>"
                 "<allow eavesdrop='true'/><allow own='*'/></policy></busconfig>");
    config.close();
    m_daemon.start("dbus-daemon", {"--nofork", "--print-address", "--config-file=" + config.fileName()});
    if (!m_daemon.waitForReadyRead())
        return;
    qputenv("DBUS_SESSION_BUS_ADDRESS", m_daemon.readLine().trimmed());
}

PrivateBus::~PrivateBus()
{
    stopKeyring();
    m_daemon.terminate();
    m_daemon.waitForFinished();
}

void PrivateBus::stopKeyring()
{
    m_keyring.terminate();
    m_keyring.waitForFinished();
}

bool PrivateBus::startKeyring()
{
    if (QStandardPaths::findExecutable("gnome-keyring-daemon").isEmpty())
        return false;
    auto environment = QProcessEnvironment::systemEnvironment();
    environment.insert("XDG_DATA_HOME", m_folder.path());
    environment.insert("XDG_RUNTIME_DIR", m_folder.path());
    m_keyring.setProcessEnvironment(environment);
    m_keyring.start("gnome-keyring-daemon", {"--foreground", "--components=secrets", "--unlock"});
    m_keyring.write("\n");                         // an empty password
    m_keyring.closeWriteChannel();
    const auto bus = QDBusConnection::sessionBus().interface();
    return bus && waitUntil([&] { return bus->isServiceRegistered("org.freedesktop.secrets").value(); });
}
