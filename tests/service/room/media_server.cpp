/*
 * Runs the media server as a Node process and signs the tokens for its rooms. The secret is made
 * anew for each MediaServer and handed over in the environment; the process answers with its port
 * on stdout, upon which onListening is called.
 */
#include "media_server.h"

#include <QDateTime>
#include <QFileInfo>
#include <QJsonDocument>
#include <QJsonObject>
#include <QMessageAuthenticationCode>
#include <QUuid>

namespace standin {

// JWTs use the URL alphabet without padding.
static QByteArray encoded(const QByteArray &bytes)
{
    return bytes.toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals);
}

QString roomToken(const QByteArray &secret, const QString &room, const QString &identity)
{
    const QJsonObject claims{{"iss", "sample"}, {"sub", identity}, {"exp", QDateTime::currentSecsSinceEpoch() + 6 * 3600},
                             {"video", QJsonObject{{"roomJoin", true}, {"room", room}}}};
    // The signature covers exactly these bytes, so they are put together once.
    const QByteArray text = encoded(R"({"alg":"HS256","typ":"JWT"})") + '.' + encoded(QJsonDocument(claims).toJson(QJsonDocument::Compact));
    return QString::fromLatin1(text + '.' + encoded(QMessageAuthenticationCode::hash(text, secret, QCryptographicHash::Sha256)));
}

MediaServer::MediaServer() : m_secret(QUuid::createUuid().toByteArray(QUuid::Id128))
{
    // Replaces the child's whole environment, so it begins with ours; PATH would be lost
    // otherwise.
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("ROOM_SECRET", m_secret);
    m_node.setProcessEnvironment(environment);
    m_node.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    QObject::connect(&m_node, &QProcess::readyReadStandardOutput, [this] {
        // Waits for a whole line. The first is the port, later ones are ignored.
        if (!m_address.isEmpty() || !m_node.canReadLine())
            return;
        m_address = "ws://127.0.0.1:" + m_node.readLine().trimmed();
        onListening();
    });
    // No finished follows a failed start, while a crash is reported by finished below.
    QObject::connect(&m_node, &QProcess::errorOccurred, [this](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart)
            onFailure("Node is not installed");
    });
    QObject::connect(&m_node, &QProcess::finished, [this] { onFailure("the media server has ended"); });
}

MediaServer::~MediaServer()
{
    // Comes first, or the kill would call onFailure in the middle of the destruction.
    m_node.disconnect();
    m_node.kill();
    m_node.waitForFinished();
}

void MediaServer::start()
{
    if (QFileInfo::exists(ROOM_FOLDER "/node_modules"))
        m_node.start("node", {ROOM_FOLDER "/room.mjs"});
    else
        onFailure("the build could not fetch the media server's packages");
}

}
