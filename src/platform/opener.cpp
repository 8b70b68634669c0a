#include "opener.h"

#include "activation.h"
#include "utils/waiting.h"

#include <QFileInfo>
#include <QProcess>
#include <QTemporaryFile>

using namespace std::chrono_literals;

namespace {

// Some desktops answer only when the viewer is closed: one that still runs by then has opened the file.
constexpr milliseconds answerLimit = 5s;

} // namespace

bool Opener::canOpen(const QUrl &address)
{
    static const QStringList schemes{"http", "https", "mailto", "tel"};
    return address.isValid() && schemes.contains(address.scheme());
}

QCoro::Task<> Opener::openAddress(QUrl address)
{
    if (!canOpen(address))
        throw OpenerError("This address can't be opened: " + address.toDisplayString());
    co_await open(QString::fromLatin1(address.toEncoded()));
}

QCoro::Task<> Opener::openFile(QString path)
{
    co_await open(QFileInfo(path).absoluteFilePath());         // never taken for an option
}

QCoro::Task<> DesktopOpener::open(QString target)
{
    const QString token = co_await activationToken();
    const auto process = new QProcess;                         // outlives the program when the viewer does
    const auto errors = new QTemporaryFile(process);
    errors->open();
    process->setStandardInputFile(QProcess::nullDevice());
    process->setStandardOutputFile(QProcess::nullDevice());
    process->setStandardErrorFile(errors->fileName());

    if (!token.isEmpty()) {
        auto environment = QProcessEnvironment::systemEnvironment();
        for (const char *name : {"XDG_ACTIVATION_TOKEN", "DESKTOP_STARTUP_ID"})         // GTK 3 knows the second one alone
            environment.insert(name, token);
        process->setProcessEnvironment(environment);
    }

    Deferred<QString> failure;
    QObject::connect(process, &QProcess::errorOccurred, process, [=]() mutable {
        failure.resolve(process->errorString());
        process->deleteLater();
    });
    QObject::connect(process, &QProcess::finished, process, [=](int code) mutable {
        const QString message = QString::fromLocal8Bit(errors->readAll()).trimmed();
        failure.resolve(code == 0 ? QString() : message.isEmpty() ? "xdg-open: " + QString::number(code) : message);
        process->deleteLater();
    });
    process->start("xdg-open", {target});
    const auto timer = Clock::current().callAfter(answerLimit, [failure]() mutable { failure.resolve(); });
    const QString message = co_await failure;
    Clock::current().cancel(timer);
    if (!message.isEmpty())
        throw OpenerError(message);
}

QCoro::Task<> ScriptedOpener::open(QString target)
{
    if (!failure.isEmpty())
        throw OpenerError(failure);
    opened << target;
    co_return;
}
