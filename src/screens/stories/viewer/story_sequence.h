#pragma once

#include "providers/stories/story_upload_task.h"
#include "story_reel.h"

#include <QObject>

struct Stories;

// The viewer's items, with what the feed and the uploads know of them now.
class StorySequence : public QObject
{
    Q_OBJECT

public:
    StorySequence(const StoryReel &reel, Stories &stories);

    const StoryReel &reel() const { return m_reel; }
    int count() const { return int(m_reel.items.size()); }
    const StoryItem &at(int index) const { return m_reel.items.at(index); }

    qint64 idAt(int index) const;                           // 0 until its upload is through
    std::optional<Story> storyAt(int index) const;          // as the feed has it
    std::optional<StoryUploadTask> taskAt(int index) const;
    QString captionAt(int index) const;
    bool isPendingAt(int index) const;                      // an own one on its way
    bool isWithdrawnAt(int index) const;                    // it has left the feed since the viewer was opened

signals:
    void changed();

private:
    void follow();

    StoryReel m_reel;
    Stories &m_stories;
    QHash<int, qint64> m_resolvedIds;                       // of uploads that are through, by index
    QSet<int> m_listed;                                     // the feed has had them
};
