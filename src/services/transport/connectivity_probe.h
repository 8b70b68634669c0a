#pragma once

#include "utils/clock.h"

#include <QCoroTask>
#include <QUrl>

// Finds out over a connection of its own whether the service answers.
class ConnectivityProbe
{
public:
    virtual ~ConnectivityProbe() = default;

    // The time until the service answered. A secure connection is asked for under `serverName`, which its
    // certificate must carry. Throws TransportException.
    virtual QCoro::Task<milliseconds> ask(QUrl url, QString serverName, milliseconds limit);
};
