#pragma once

#include <QString>

// Remembers for a while which files the service no longer has, so that nobody asks for them again and again.
// One memory for the program, on the main thread: the records' avatar addresses go through it.
class DeadMediaUrls
{
public:
    static bool shouldSkip(const QString &url);         // also true for an address that names no file
    static void markDead(const QString &url);           // it answered 404 or 410
    static void forget(const QString &url);

    // The whole address of an avatar; null when there is none or its file is gone.
    static QString avatarUrl(const QString &pathOrAddress);
};
