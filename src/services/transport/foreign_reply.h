#pragma once

#include <QNetworkReply>
#include <QSslSocket>

// An answer of a host that nobody vouches for, on a connection of its own. Qt's client reads a head for as long as more of it
// comes, hears nothing meanwhile, and keeps it all: what is still on its way there can't be stopped.
class ForeignReply : public QNetworkReply
{
public:
    ForeignReply(const QNetworkRequest &request, QObject *parent);

    void abort() override;
    qint64 bytesAvailable() const override { return QNetworkReply::bytesAvailable() + m_content.size(); }
    bool isSequential() const override { return true; }

protected:
    qint64 readData(char *data, qint64 most) override;

private:
    void ask();
    void read();
    bool readHead();
    void readContent();
    void readChunks();
    void takeContent();
    void onSocketError(QAbstractSocket::SocketError error);
    void fail(NetworkError error, const QString &text);
    void end();

    QSslSocket m_socket;
    QByteArray m_received;                  // and not yet understood
    QByteArray m_content;                   // and not yet read
    bool m_hasHead = false;
    bool m_isChunked = false;
    qint64 m_left = 0;                      // of the content, or of its chunk; -1: until the connection ends
};
