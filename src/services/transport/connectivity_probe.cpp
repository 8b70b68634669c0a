#include "connectivity_probe.h"

#include "api_exception.h"
#include "utils/deferred.h"
#include "utils/timer.h"

#include <QSslSocket>

namespace {

// "HTTP/1.1 200 OK"; 0 when it is something else.
int statusIn(const QByteArray &line)
{
    return line.startsWith("HTTP/") ? line.split(' ').value(1).toInt() : 0;
}

std::exception_ptr failure(TransportException::Kind kind, const QString &text)
{
    return std::make_exception_ptr(TransportException(kind, text));
}

} // namespace

QCoro::Task<milliseconds> ConnectivityProbe::ask(QUrl url, QString serverName, milliseconds limit)
{
    const auto begin = Clock::current().elapsed();
    Deferred<int> status;
    const std::unique_ptr<QSslSocket, QScopedPointerDeleteLater> socket(new QSslSocket);
    const bool isSecure = url.scheme() == u"https";
    const QByteArray request = "HEAD " + url.path(QUrl::FullyEncoded).toUtf8() + " HTTP/1.1\r\nHost: "
        + url.host().toUtf8() + "\r\nConnection: close\r\n\r\n";

    QObject::connect(socket.get(), isSecure ? &QSslSocket::encrypted : &QSslSocket::connected, socket.get(),
                     [socket = socket.get(), request] { socket->write(request); });
    QObject::connect(socket.get(), &QSslSocket::readyRead, socket.get(), [socket = socket.get(), status]() mutable {
        if (socket->canReadLine())
            status.resolve(statusIn(socket->readLine()));
    });
    QObject::connect(socket.get(), &QSslSocket::errorOccurred, socket.get(),
                     [socket = socket.get(), status]() mutable {
                         status.fail(failure(TransportException::Other, socket->errorString()));
                     });
    Timer patience;
    patience.start(limit, [status]() mutable { status.fail(failure(TransportException::TimedOut, "no answer")); });

    const quint16 port = quint16(url.port(isSecure ? 443 : 80));
    if (isSecure)
        socket->connectToHostEncrypted(url.host(), port, serverName);
    else
        socket->connectToHost(url.host(), port);

    const int answered = co_await status;
    socket->disconnect();
    if (answered == 0 || answered >= 500)
        throw TransportException(TransportException::Other, "answer " + QString::number(answered));
    co_return Clock::current().elapsed() - begin;
}
