/*
 * Keeps one set of addresses for the whole process, in memory only; both methods take the same
 * lock around it.
 */
#include "unreadable_pictures.h"

#include <QMutex>
#include <QSet>

namespace {
QMutex s_lock;
QSet<QString> s_addresses;
}

void UnreadablePictures::add(const QString &address)
{
    const QMutexLocker lock(&s_lock);
    s_addresses.insert(address);
}

bool UnreadablePictures::has(const QString &address)
{
    const QMutexLocker lock(&s_lock);
    return s_addresses.contains(address);
}
