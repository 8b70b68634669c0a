#pragma once

#include "open_request.h"

#include <QLocalServer>

#include <functional>

// The way from a second start of the program to the one that runs. Both need an application object.
class InstanceSocket
{
public:
    explicit InstanceSocket(const QString &path) : m_path(path) {}

    // For the one copy that may run: a socket that an earlier one has left behind gives way.
    void listen(std::function<void(const OpenRequest &)> onRequest);
    bool send(const OpenRequest &request) const;            // with the leave to come to the front; false: nobody takes it

private:
    const QString m_path;
    QLocalServer m_server;
};
