#pragma once

#include "story_countdown.h"
#include "story_media.h"

class SessionProviders;
class StorySequence;

// Plays the items one after the other, each for its time. There is one medium at a time, and so one player: the one
// before is gone before the next is asked for, and whatever was on its way for it finds nobody.
class StoryPlayback : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("A part of StoryViewing")
    Q_PROPERTY(int count READ count CONSTANT)
    Q_PROPERTY(int index READ index NOTIFY itemChanged)
    Q_PROPERTY(StoryMedia *media READ media NOTIFY itemChanged)         // null before the start and after the end
    Q_PROPERTY(StoryCountdown *countdown READ countdown CONSTANT)

public:
    // Why it waits. It goes on when no reason is left.
    enum Hold {
        Press,
        Pinch,
        Reply,
        Draft,                              // an answer is begun, and left alone
        Audience,
        Menu,
        Unseen,
        Outvoiced                           // something else has begun to sound
    };
    Q_ENUM(Hold)
    using Pause = std::shared_ptr<void>;    // a further reason, for as long as it is kept

    StoryPlayback(StorySequence &sequence, SessionProviders &providers);

    void start();
    void stop();                            // for good
    void next();
    void previous();                        // the first item begins anew
    Q_INVOKABLE void setHeld(StoryPlayback::Hold hold, bool isHeld);
    Q_INVOKABLE void setAway(bool isAway);                  // no part of it can be seen
    [[nodiscard]] Pause pause();

    int count() const;
    int index() const { return m_index; }
    StoryMedia *media() const { return m_media.get(); }
    StoryCountdown *countdown() { return &m_countdown; }
    bool isPaused() const { return !m_holds.isEmpty() || m_pauses > 0; }

signals:
    void itemChanged();
    void finished();                        // the last item is over

private:
    void bind(int index);
    void markViewed();
    void restart();
    void followSequence();
    void steer();
    void skipSoon();
    bool isSkipped() const;
    std::optional<int> neighbour(int step) const;
    void takeSound();

    StorySequence &m_sequence;
    SessionProviders &m_providers;
    int m_index = 0;
    bool m_isPending = false;
    bool m_isPlaying = false;
    bool m_isMarked = false;                // as viewed
    std::unique_ptr<StoryMedia> m_media;
    StoryCountdown m_countdown;
    QSet<Hold> m_holds;
    int m_pauses = 0;
    bool m_isAway = false;
};
