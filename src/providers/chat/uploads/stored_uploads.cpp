#include "stored_uploads.h"

#include "database/database_service.h"
#include "utils/background.h"
#include "utils/clock.h"
#include "utils/json.h"

#include <QDir>
#include <QFileInfo>

using namespace Qt::Literals::StringLiterals;

static constexpr std::chrono::hours longestLife{72};

void StoredUploads::write(const UploadTask &task)
{
    const DbMediaUpload row{task.tempMessageId, task.chatId, QString::fromUtf8(json::compact(task.toResurrectJson())),
                            QDateTime::fromMSecsSinceEpoch(-task.tempMessageId)};
    write(m_database, row);
}

QCoro::Task<> StoredUploads::write(DatabaseService &database, DbMediaUpload row)
{
    try {
        co_await database.upsertMediaUpload(row);
    } catch (const std::exception &failure) {
        DebugLogService::upload(u"persist upload task failed: "_s + QString::fromUtf8(failure.what()), true);
    }
}

void StoredUploads::remove(qint64 tempMessageId)
{
    inBackground(m_database.deleteMediaUpload(tempMessageId));
}

QCoro::Task<std::vector<StoredUploads::Entry>> StoredUploads::read()
{
    const Turn account = m_database.epoch();
    const QList<DbMediaUpload> rows = co_await m_database.getMediaUploads();
    if (!account.isCurrent())
        co_return std::vector<Entry>();
    const QDateTime now = Clock::current().now();
    std::vector<Entry> entries;
    for (const DbMediaUpload &row : rows) {
        try {
            auto task = UploadTask::fromResurrectJson(json::parseObject(row.json.toUtf8()));
            if (!QFileInfo::exists(task->filePath)) {
                const QString found = relocated(task->filePath);
                task->filePath = found.isNull() ? task->filePath : found;
            }
            const std::chrono::milliseconds age(row.createdAt.msecsTo(now));
            const bool isAlive = age <= longestLife && QFileInfo::exists(task->filePath);
            entries.push_back({std::move(task), std::chrono::duration_cast<std::chrono::minutes>(age), isAlive});
        } catch (const JsonError &) {       // nothing can be done with it any more
            remove(row.tempMessageId);
        }
    }
    co_return entries;
}

QString StoredUploads::relocated(const QString &path) const
{
    const QString name = path.section(QRegularExpression(u"[\\\\/]"_s), -1);
    for (const QString &folder : {m_folders.temporary, m_folders.documents, m_folders.support}) {
        const QString candidate = folder + u'/' + name;
        if (!name.isEmpty() && !folder.isEmpty() && QFileInfo(candidate).isFile())
            return candidate;
    }
    return {};
}
