#pragma once

#include <QCoroTask>
#include <QStringList>

// Where files go that the user wants to give to another program.
class ShareTarget
{
public:
    virtual ~ShareTarget() = default;
    virtual QCoro::Task<> share(QStringList paths) = 0;         // of one folder; throws OpenerError
};

// This desktop has no list of programs to choose from: the files are shown in the file manager, marked, from where they
// can be dragged, sent and copied.
class FileManagerShare : public ShareTarget
{
public:
    QCoro::Task<> share(QStringList paths) override;
};

// For tests: remembers what was shared.
class ScriptedShare : public ShareTarget
{
public:
    QStringList shared;

    QCoro::Task<> share(QStringList paths) override
    {
        shared = paths;
        co_return;
    }
};
