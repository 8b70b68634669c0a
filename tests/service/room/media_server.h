#pragma once

#include <QProcess>

#include <functional>

namespace standin {

// Admits `identity` to `room` at a media server that knows the secret.
QString roomToken(const QByteArray &secret, const QString &room, const QString &identity);

// The media server through which calls are heard and seen: room.mjs, as long as this lives. Needs Node.
class MediaServer
{
public:
    MediaServer();
    ~MediaServer();

    void start();
    QString address() const { return m_address; }           // empty until it listens
    QByteArray secret() const { return m_secret; }

    std::function<void()> onListening = [] {};
    std::function<void(const QString &why)> onFailure = [](const QString &) {};

private:
    const QByteArray m_secret;
    QString m_address;
    QProcess m_node;
};

}
