#pragma once

#include <QString>

// Where the program keeps things. The folders follow the XDG variables, so that copies with homes of their own run
// side by side.
struct Folders
{
    QString support;       // databases, settings, logs
    QString documents;     // files that the program fetched and keeps
    QString cache;         // may be lost at any time
    QString temporary;     // nobody else's; files of earlier weeks are removed at start
    QString downloads;     // the user's own, for what they keep

    static Folders ofThisUser();
    static Folders below(const QString &dataFolder, const QString &cacheFolder);

    void prepare() const;              // makes them, for this user alone
    QString keyringName() const;       // under which the secrets of this home are kept
};
