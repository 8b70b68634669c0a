#pragma once

#include "kit/waiting.h"

#include <QLocalSocket>

// Until another process listens there, which is a moment after the file of its socket has come.
inline bool waitForServer(const QString &socket)
{
    return waitUntil([&] {
        QLocalSocket client;
        client.connectToServer(socket);
        return client.waitForConnected(0);
    });
}
