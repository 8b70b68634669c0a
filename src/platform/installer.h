#pragma once

#include <QStringList>

// Starts a downloaded installer that outlives the program.
class Installer
{
public:
    virtual ~Installer() = default;
    virtual bool start(const QString &path) = 0;            // false: it doesn't start
};

class DesktopInstaller : public Installer
{
public:
    bool start(const QString &path) override;
};

// For tests.
class ScriptedInstaller : public Installer
{
public:
    QStringList started;
    bool start(const QString &path) override
    {
        started << path;
        return true;
    }
};
