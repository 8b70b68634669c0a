#include "single_instance.h"

#include <QCoreApplication>
#include <QDebug>
#include <QFileInfo>
#include <QThread>

namespace {

constexpr milliseconds watchInterval{700};
constexpr milliseconds lookInterval{100};           // for the end of the one before

QString folderOr(const QString &homeFolder)
{
    return qEnvironmentVariableIsSet("LOCALAPPDATA") ? qEnvironmentVariable("LOCALAPPDATA") : homeFolder;
}

QByteArray processId()
{
    return QByteArray::number(QCoreApplication::applicationPid());
}

} // namespace

SingleInstance::SingleInstance(const QString &homeFolder)
    : m_folder(folderOr(homeFolder)), m_socket(m_folder + "/kolta_messenger.socket")
{
}

SingleInstance::Start SingleInstance::begin(milliseconds patience)
{
    const QString path = m_folder + "/kolta_messenger.lock";
    const auto isLeft = [&path] { return QFile::exists(path) && QFileInfo(path).size() == 0; };
    bool isFirst = m_lock.take(path, processId());
    while (!isFirst && m_lock.isHeld() && isLeft()) {       // it may have much to write yet, but ends by itself
        if (patience < lookInterval)
            return Early;
        QThread::msleep(lookInterval.count());
        patience -= lookInterval;
        isFirst = m_lock.take(path, processId());
    }
    if (isFirst)
        return First;
    qInfo().noquote() << "[SingleInstance] Another instance is already running:" << m_lock.error();
    askToShow();
    qInfo("[SingleInstance] Exiting — another instance is already running.");
    return Second;
}

void SingleInstance::askToShow() const
{
    QFile request(m_folder + "/kolta_messenger.show");
    const QByteArray id = processId();
    if (!request.open(QIODevice::WriteOnly) || request.write(id) != id.size() || !request.flush())
        qInfo().noquote() << "[SingleInstance] wake flag failed:" << request.errorString();
}

void SingleInstance::handOver(const OpenRequest &request) const
{
    if (!m_socket.send(request))
        qWarning("[SingleInstance] the running instance takes no links and files");
}

void SingleInstance::watch(std::function<void()> onShow)
{
    m_watch.startRepeating(watchInterval, [path = m_folder + "/kolta_messenger.show", onShow] {
        if (!QFile::exists(path) || !QFile::remove(path))
            return;
        qInfo("[SingleInstance] wake request → show window");
        onShow();
    });
}
