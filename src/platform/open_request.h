#pragma once

#include <QList>
#include <QStringList>
#include <QUrl>

// What a start of the program asks to open.
struct OpenRequest
{
    QList<QUrl> links;                      // of the program's own
    QStringList files;                      // to be sent on; by their absolute paths

    static OpenRequest of(const QStringList &arguments);        // what they name beside it is left out
    QStringList arguments() const;                              // that say the same in any folder
    bool isEmpty() const { return links.isEmpty() && files.isEmpty(); }
};
