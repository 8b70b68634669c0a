#pragma once

#include "answer.h"
#include "request.h"

#include <QTcpSocket>

namespace standin {

class Rule;

// How the body of an answer goes out. Bytes are counted within the body.
struct Delivery
{
    qint64 breakAfter = -1;         // the connection breaks there
    qint64 pauseAfter = -1;         // nothing follows until resume()
    qint64 step = 0;                // so many bytes at once …
    int stepEvery = 0;              // … every so many milliseconds
    bool isLengthKnown = true;
    bool isHeadOnly = false;
};

// One connection: requests one after another, each answered before the next is read.
class Connection : public QObject
{
    Q_OBJECT
public:
    Connection(QTcpSocket *socket, QObject *parent);

    void send(const Answer &answer, const Delivery &delivery);
    void resume();
    // Behind the head of an answer: what breaks earlier Qt's own client repeats by itself, unseen.
    void breakOff();
    void stopReadingAfter(qint64 bytes);    // of the body that is arriving
    const Request &request() const { return m_request; }        // the last one
    bool isAnswering() const { return m_isAnswering; }

    Rule *rule = nullptr;                   // what was asked for this request

signals:
    void headArrived(const Request &head);
    void requestArrived(const Request &request);
    // A WebSocket is to open: the request is still unread in the socket, which is the receiver's now.
    void socketWanted(QTcpSocket *socket, const Request &request);

private:
    void read();
    bool readHead();
    bool readBody();
    bool readChunks();
    void write();

    QTcpSocket *m_socket;
    Request m_request;
    qint64 m_bodySize = 0;                  // -1 = in chunks
    qint64 m_readLimit = -1;
    bool m_hasHead = false;
    bool m_isAnswering = false;

    Delivery m_delivery;
    QByteArray m_body;
    qint64 m_sent = 0;
};

}
