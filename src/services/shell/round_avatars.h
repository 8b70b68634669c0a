#pragma once

#include "utils/deferred.h"

#include <QHash>

// Avatars as notifications show them. Each is cut once, on a thread of its own: one that takes long holds up no other.
class RoundAvatars
{
public:
    explicit RoundAvatars(const QString &folder) : m_folder(folder) {}

    QCoro::Task<QString> of(QString path);      // a file of its own; null when the picture can't be read

private:
    const QString m_folder;
    QHash<QString, Deferred<QString>> m_cut;
};
