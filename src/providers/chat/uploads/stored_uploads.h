#pragma once

#include "models/upload_task.h"
#include "platform/folders.h"

#include <chrono>
#include <vector>

class DatabaseService;
struct DbMediaUpload;

// Uploads as they survive the end of the program: a row each, until they are through.
class StoredUploads
{
public:
    StoredUploads(DatabaseService &database, const Folders &folders) : m_database(database), m_folders(folders) {}

    struct Entry
    {
        std::unique_ptr<UploadTask> task;
        std::chrono::minutes age;
        bool isAlive;                       // its file is there, and it is not too old
    };
    QCoro::Task<std::vector<Entry>> read();             // oldest first; throws

    void write(const UploadTask &task);
    void remove(qint64 tempMessageId);

private:
    static QCoro::Task<> write(DatabaseService &database, DbMediaUpload row);
    QString relocated(const QString &path) const;       // null when no folder has a file of that name

    DatabaseService &m_database;
    Folders m_folders;
};
