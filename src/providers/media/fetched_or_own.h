#pragma once

#include "models/attachment.h"

#include <QCoroTask>

// The path of what is fetched; where the service's copy can't be had, that of the user's own, if it is the same.
inline QCoro::Task<QString> fetchedOrOwn(QCoro::Task<QString> fetching, Attachment file)
{
    QString path;
    try {
        path = co_await fetching;
    } catch (...) {
        path = file.sameFile();
        if (path.isNull())
            throw;
    }
    co_return path;
}
