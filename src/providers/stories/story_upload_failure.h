#pragma once

#include <QString>

#include <exception>

// Why a story didn't go up, and what follows from it.
struct StoryUploadFailure
{
    QString cause;                          // for the log
    QString text;                           // stored with the task
    bool isPermanent = false;               // trying again at once would change nothing

    static StoryUploadFailure of(const std::exception &error);
    static bool isTransient(const QString &text);       // it lay with the network, as far as a stored text tells
    static QString forTheUser(const QString &text);     // without the words by which it is known again
};
