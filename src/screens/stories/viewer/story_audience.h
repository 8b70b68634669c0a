#pragma once

#include "models/story.h"
#include "story_watcher.h"
#include "utils/turns.h"
#include "utils/value_rows.h"

#include <QCoroTask>

class SessionProviders;
class StoryPlayback;
class StorySequence;

// Who has seen the own story that is shown: a few faces or a number, and on request all of them.
class StoryAudience : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("A part of StoryViewing")
    Q_PROPERTY(bool isOpen READ isOpen NOTIFY changed)
    Q_PROPERTY(bool isLoading READ isLoading NOTIFY changed)
    Q_PROPERTY(int viewCount MEMBER m_viewCount NOTIFY changed)
    Q_PROPERTY(int likeCount MEMBER m_likeCount NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *faces READ faces CONSTANT)           // none: the number stands in their place
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)

public:
    StoryAudience(const StorySequence &sequence, StoryPlayback &playback, SessionProviders &providers);

    Q_INVOKABLE void open();
    Q_INVOKABLE void close();

    bool isOpen() const { return m_isOpen; }
    bool isLoading() const;
    QString title() const { return watchersTitle(m_viewCount); }
    ValueRows<StoryWatcher> *faces() { return &m_faces; }
    ValueRows<StoryWatcher> *rows() { return &m_rows; }

signals:
    void changed();

private:
    struct Known
    {
        std::optional<QList<StoryWatcher>> watchers;
        int askedAtCount = 0;               // of views: a list that stays shorter isn't asked for again and again
        int requests = 0;                   // on their way
    };

    void follow();
    bool isBehind() const;
    QCoro::Task<> fetch(qint64 storyId);
    QList<StoryWatcher> named(QList<StoryWatcher> watchers) const;
    void show();

    const StorySequence &m_sequence;
    StoryPlayback &m_playback;
    SessionProviders &m_providers;
    Story m_story;                          // as it was last known: it may be deleted elsewhere while its list is read
    int m_viewCount = 0;
    int m_likeCount = 0;
    bool m_isOpen = false;
    QHash<qint64, Known> m_known;           // by story
    ValueRows<StoryWatcher> m_faces;
    ValueRows<StoryWatcher> m_rows;
    Turns m_life;
};
