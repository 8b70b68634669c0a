#pragma once

#include "byte_range.h"
#include "media_download.h"

#include <QFile>
#include <QTcpSocket>
#include <QUrl>

// One request of a video player: reads what it asks for and sends it, waiting for what has yet to arrive.
// Deletes itself when the player has it all, or has gone.
class PlayerRequest : public QObject
{
    Q_OBJECT
public:
    PlayerRequest(QTcpSocket *socket, QObject *parent);

    QString path() const { return m_target.path(); }
    QString key() const;

    bool hasAsked() const { return !m_target.isEmpty(); }

    void refuse(int status);
    void serve(const QString &file);
    void serve(MediaDownload *download);

signals:
    void asked();                           // the head of the request is read

private:
    void readHead();
    void advance();
    void begin(std::optional<qint64> size);
    void send();
    QByteArray readPiece();
    void writeHead(int status, const QByteArray &fields);

    QTcpSocket *m_socket;
    Timer m_patience;                       // until the head is read
    QByteArray m_head;
    bool m_isHeadOnly = false;
    QUrl m_target;
    std::optional<ByteRange> m_range;

    QPointer<MediaDownload> m_download;     // none for a file that is complete
    QFile m_file;
    qint64 m_available = 0;                 // bytes of m_file that can be read now
    QPointer<MediaDownload> m_ahead;        // the rest of the file, when the player wants what is far from arriving
    QFile m_aheadFile;

    bool m_hasBegun = false;
    qint64 m_position = 0;
    qint64 m_left = 0;                      // bytes still to send
};
