#pragma once

#include "story_reel.h"
#include "utils/turns.h"
#include "widgets/engine/engine_object.h"

#include <QCoroTask>

class AppToast;
class Navigator;
class QQuickItem;
class SessionProviders;

// The way into the viewer of stories, from anywhere in the window: `engineObject<StoryViewer>(engine)->open(reel)`.
class StoryViewer : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    StoryViewer(SessionProviders &providers, Navigator &navigator, AppToast &toast, QObject *parent = nullptr);
    static StoryViewer *create(QQmlEngine *engine, QJSEngine *) { return engineObject<StoryViewer>(engine); }

    QCoro::Task<> open(StoryReel reel);                     // ends when the viewer is closed; nobody has to wait for that

    // Somebody's stories of the feed, from the first unseen one or from the one that is named. False when there are none.
    Q_INVOKABLE bool openStoriesFor(qint64 userId, qint64 storyId = 0);

    // The story that a message answers, as the service has it now. Nothing opens when `place` is out of sight by then.
    Q_INVOKABLE void openAnswered(qint64 authorId, qint64 storyId, QQuickItem *place);

    StoryReel reelOf(qint64 authorId, const QList<Story> &stories, int initialIndex) const;

private:
    QCoro::Task<> fetchAnswered(qint64 authorId, qint64 storyId, QPointer<QQuickItem> place);

    SessionProviders &m_providers;
    Navigator &m_navigator;
    AppToast &m_toast;
    Turns m_openings;
};
