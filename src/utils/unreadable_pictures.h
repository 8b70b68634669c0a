#pragma once

#include <QString>

// Remembers which pictures and films have arrived and can't be shown all the same: it's no use to ask for them again. For all
// threads.
class UnreadablePictures
{
public:
    static void add(const QString &address);
    static bool has(const QString &address);
};
