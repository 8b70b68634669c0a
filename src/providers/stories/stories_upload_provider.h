#pragma once

#include "services/account/account_part.h"
#include "story_upload_task.h"
#include "utils/deferred.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QObject>

class AccountRegistry;
class ApiService;
class DatabaseService;
class Preferences;
class StorageJanitor;
class StoriesService;
class StoryCompressor;

// The own stories on their way, one at a time. They are stored with the account and go on after a restart. What is up
// stays in the list, so that its file can be shown in place of the service's.
class StoriesUploadProvider : public QObject, public AccountPart
{
    Q_OBJECT
public:
    struct Ports                                            // they outlive the provider
    {
        StoriesService &service;
        ApiService &api;
        StoryCompressor &compressor;
        DatabaseService &database;
        StorageJanitor &janitor;
        Preferences &preferences;
        AccountRegistry &accounts;
    };

    explicit StoriesUploadProvider(const Ports &ports);
    ~StoriesUploadProvider() override;

    QList<StoryUploadTask> tasks() const;                   // those of this run, the newest first; then the stored ones
    std::optional<StoryUploadTask> currentInFlight() const; // the first that isn't done
    bool hasActiveUpload() const;
    static QString resolveStoryMediaUrl(const QString &url);

    QCoro::Task<> enqueue(StoryEditResult story);
    QCoro::Task<> retry(QString id);
    QCoro::Task<> cancel(QString id);                       // what is being sent right now is published all the same
    QCoro::Task<> withdraw(QString id);                     // likewise, but should it be published, it is deleted at once
    QCoro::Task<> removeByServerId(qint64 storyId);

    void setOffline(bool isOffline);

    void suspendForAccountSwitch();
    QCoro::Task<> reloadForAccount();
    void resetForLogout() { suspendForAccountSwitch(); }    // what is stored goes with the account's data

    AccountHold accountHold() const override { return hasActiveUpload() ? AccountHold::sending : AccountHold::none; }
    void forgetAccount() override { suspendForAccountSwitch(); }
    void endAccount() override { resetForLogout(); }
    void resumeAccount() override;

signals:
    void changed();
    void storyPublished(const Story &story);
    void uploadFailed(const QString &error, int retries);
    void withdrawalFailed();                                // the story is there for all to see

private:
    using TaskPointer = std::shared_ptr<StoryUploadTask>;
    using Rule = std::function<bool(const StoryUploadTask &)>;

    TaskPointer find(const Rule &rule) const;
    TaskPointer find(const QString &id) const;
    qsizetype drop(const Rule &rule);
    qsizetype rearm(int leastRetries);
    void tidyAtStart();
    void tidyPeriodically();

    QCoro::Task<> restore();
    QCoro::Task<> storeAndNotify();

    void kick();
    QCoro::Task<> work(TaskPointer task);
    QCoro::Task<> process(TaskPointer task, Turn account);
    QCoro::Task<> waitForRetry(TaskPointer task, Turn account);
    QCoro::Task<> compress(TaskPointer task, Turn account);
    QCoro::Task<> checkRoom(TaskPointer task);
    QCoro::Task<> send(TaskPointer task, Turn account);
    QCoro::Task<> takeBack(Story story, Turn account);
    QCoro::Task<> enter(TaskPointer task, StoryUploadStatus status, double progress);
    std::function<void(double)> progressOf(const TaskPointer &task, const Turn &account);
    bool goesOn(const TaskPointer &task, const Turn &account) const;

    const Ports m_ports;
    QList<TaskPointer> m_tasks;
    TaskPointer m_running;                                  // also when it has left the list, or its account has
    bool m_isRunningWithdrawn = false;
    Deferred<> m_retryWait;
    bool m_isSuspended = true;                              // nobody is signed in
    bool m_isRestored = false;                              // until then the stored tasks must not be written over
    bool m_wasOffline = false;
    Turns m_accounts;
    Turns m_life;
    Timer m_retryDelay;
    Timer m_passes;
};
