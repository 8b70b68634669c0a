#pragma once

#include <QHostAddress>

class QWebSocket;

// Qt's sockets try the addresses of a host one after another, and wait 30 s for each. One that still waits goes to the first of these
// that answers. There it asks for the same name.
void goToAnsweringAddress(QWebSocket &socket, const QList<QHostAddress> &addresses);
