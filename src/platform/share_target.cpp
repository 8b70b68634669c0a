#include "share_target.h"

#include "activation.h"
#include "opener.h"

#include <QCoroDBusPendingCall>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QFileInfo>

QCoro::Task<> FileManagerShare::share(QStringList paths)
{
    QStringList files;
    for (const QString &path : paths)
        files << QString::fromLatin1(QUrl::fromLocalFile(path).toEncoded());
    QDBusMessage call = QDBusMessage::createMethodCall("org.freedesktop.FileManager1", "/org/freedesktop/FileManager1",
                                                       "org.freedesktop.FileManager1", "ShowItems");
    const QString token = co_await activationToken();
    call << files << token;
    const QDBusMessage answer = co_await QDBusConnection::sessionBus().asyncCall(call);
    if (answer.type() == QDBusMessage::ReplyMessage)
        co_return;
    DesktopOpener opener;                   // a file manager that can only open folders
    co_await opener.openFile(QFileInfo(paths.first()).path());
}
