#pragma once

#include <QCoroTask>
#include <QUrl>

#include <stdexcept>

// The desktop could not open something; what() is its message, for the log.
class OpenerError : public std::runtime_error
{
public:
    explicit OpenerError(const QString &what) : std::runtime_error(what.toStdString()) {}
};

// Opens addresses and files with the programs that the desktop has for them.
class Opener
{
public:
    virtual ~Opener() = default;

    // Addresses come from messages too: only those of the web, of mail and of phones are passed on.
    static bool canOpen(const QUrl &address);
    QCoro::Task<> openAddress(QUrl address);
    QCoro::Task<> openFile(QString path);

protected:
    virtual QCoro::Task<> open(QString target) = 0;
};

class DesktopOpener : public Opener
{
protected:
    QCoro::Task<> open(QString target) override;
};

// For tests: remembers what was opened.
class ScriptedOpener : public Opener
{
public:
    QStringList opened;
    QString failure;

protected:
    QCoro::Task<> open(QString target) override;
};
