#pragma once

#include "services/account/account_part.h"
#include "file_transfer.h"
#include "models/attachment.h"
#include "platform/folders.h"
#include "services/media/file_downloads.h"
#include "utils/turns.h"
#include "utils/worker.h"

class ApiService;
class Clipboard;
class FileDialogs;
class MediaFileCache;
class Opener;
class ShareTarget;
struct Machine;

// What it begins with is made to be started, whatever its name says.
struct BlockedFile : std::runtime_error
{
    BlockedFile() : std::runtime_error("this type of file isn't opened") {}
};

// Takes the files of messages out of the program. It goes on when their chat is closed.
class AttachmentFiles : public QObject, public AccountPart
{
    Q_OBJECT

public:
    AttachmentFiles(const Machine &machine, ApiService &api, FileDownloads &downloads, MediaFileCache &media);

    FileTransfer transferOf(qint64 attachmentId) const { return m_transfers.value(attachmentId); }

    // These throw what went wrong: see MediaDownload::whole(), DiskError, OpenerError, BlockedFile.
    QCoro::Task<> open(Attachment file);                        // with the system's program for it
    QCoro::Task<QString> keep(Attachment file);                 // among the user's downloads; answers its path there
    QCoro::Task<bool> save(Attachment file, QString title);     // where the user says; false when they say nowhere

    // One after another, each where the user says; who says nowhere wants none of the rest. `tell` hears of each.
    struct SavedFiles
    {
        int saved = 0;
        int failed = 0;
    };
    QCoro::Task<SavedFiles> saveAll(QList<Attachment> files, QString title, std::function<void(bool isSaved)> tell = {});

    // These leave out what can't be had, and answer whether anything was left.
    enum class Copied { none, all, tooLate };                   // something newer is in the clipboard: it stays
    QCoro::Task<Copied> copyPictures(QList<Attachment> pictures);
    QCoro::Task<bool> share(QList<Attachment> files);

    // Through the cache, where what has been seen already lies. These throw, too.
    QCoro::Task<QString> fetchAttachmentFile(Attachment file);  // its path; the name ends as its content wants it
    QCoro::Task<bool> saveSeen(Attachment file, QString title); // false when the user says nowhere
    QCoro::Task<> saveSeenInto(QString folder, Attachment file);    // beside a file of its name, as "photo (1).jpg"
    QCoro::Task<bool> copySeen(Attachment picture);             // false: something newer is in the clipboard
    QCoro::Task<> shareSeen(QList<Attachment> files);

    void forgetAccount() override;                              // another account comes
    void removeCopies();                                        // of all that was opened; what shows one goes on

signals:
    void transferChanged(qint64 attachmentId);

private:
    class Busy;

    QString placeOf(const Attachment &file) const;
    QCoro::Task<QString> copyOf(Attachment file);
    QCoro::Task<QString> pictureCopy(Attachment picture);
    QCoro::Task<> bring(Attachment file, QString path);
    QCoro::Task<QString> storedFile(Attachment file);           // as the service has it, or will; null when it has to be fetched
    // Takes the user's own where the service's can't be had, if it is the same.
    QCoro::Task<> fetch(Attachment file, QString path, FileRequest::Token token);
    void show(qint64 attachmentId, const FileTransfer &transfer);
    void showStatus(qint64 attachmentId, const QString &status);
    void showProgress(qint64 attachmentId, qint64 received, qint64 size);

    const Folders m_folders;
    Opener &m_opener;
    FileDialogs &m_dialogs;
    Clipboard &m_clipboard;
    ShareTarget &m_share;
    ApiService &m_api;
    FileDownloads &m_downloads;
    MediaFileCache &m_media;
    QHash<qint64, FileTransfer> m_transfers;                    // by attachment
    std::stop_source m_stop;                                    // of the account's downloads
    Turns m_copies;                                             // until something else is copied
    Turns m_life;
    Worker m_disk{Worker::KeepingFiles};
};
