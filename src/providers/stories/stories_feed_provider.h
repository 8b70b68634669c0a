#pragma once

#include "services/account/account_part.h"
#include "services/stories/story_group.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>

#include <functional>

class StoriesService;
struct UserPatch;

// Who has stories running, as last read from the service and with all that has happened since.
class StoriesFeedProvider : public QObject, public AccountPart
{
    Q_OBJECT
public:
    explicit StoriesFeedProvider(StoriesService &service) : m_service(service) {}

    QList<StoryGroup> groups() const { return m_groups; }           // in the service's order
    QList<StoryGroup> contactGroups() const;                        // without the own one; who has the newest story first
    std::optional<StoryGroup> ownGroup() const;
    std::optional<StoryGroup> groupForUser(qint64 userId) const;
    std::optional<Story> story(qint64 storyId) const;

    QCoro::Task<> refresh();                // never fails: what was there stays
    void reset();
    void forgetAccount() override { reset(); }

    void applyCreated(const Story &story);  // an author who isn't in the feed has it read again
    void applyUpdated(const Story &story);
    void applyViewed(qint64 storyId, bool viewedByMe);
    void applyDeleted(qint64 storyId, qint64 authorId);
    void applyAuthorHidden(qint64 authorId);
    void applyProfile(const UserPatch &patch);
    void applyLike(qint64 storyId, bool likedByMe);
    void applyAuthorMuteChange(qint64 authorId, bool muted);

signals:
    void changed();

private:
    using Change = std::function<bool(QList<StoryGroup> &)>;        // answers whether it found something to change

    bool apply(const Change &change);
    void repeatOnAnswers(const Change &change);

    StoriesService &m_service;
    QList<StoryGroup> m_groups;
    QMap<quint64, QList<Change>> m_readings;        // on their way, with what has happened since each was asked for
    quint64 m_lastReading = 0;
    Turns m_accounts;
};
