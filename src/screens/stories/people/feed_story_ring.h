#pragma once

#include "story_ring_painter.h"

// The ring of one person's stories, as the feed has them.
class FeedStoryRing : public StoryRingPainter
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qint64 userId MEMBER m_userId WRITE setUserId NOTIFY userIdChanged)

public:
    using StoryRingPainter::StoryRingPainter;

    void setUserId(qint64 userId);

signals:
    void userIdChanged();

protected:
    void componentComplete() override;

private:
    void follow();

    qint64 m_userId = 0;
    class StoriesFeedProvider *m_feed = nullptr;
};
