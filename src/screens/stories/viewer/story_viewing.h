#pragma once

#include "story_actions.h"
#include "story_audience.h"
#include "story_look.h"
#include "story_playback.h"
#include "story_reply.h"
#include "story_sequence.h"

#include <memory>

class Navigator;

// All that the open viewer shows and does.
class StoryViewing : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("StoryViewer makes it")
    Q_PROPERTY(bool isOwn READ isOwn CONSTANT)
    Q_PROPERTY(StoryLook look READ look NOTIFY lookChanged)
    Q_PROPERTY(StoryPlayback *playback READ playback CONSTANT)
    Q_PROPERTY(StoryReply *reply READ reply CONSTANT)
    Q_PROPERTY(StoryAudience *audience READ audience CONSTANT)
    Q_PROPERTY(StoryActions *actions READ actions CONSTANT)

public:
    StoryViewing(const StoryReel &reel, const StorySurroundings &around, Navigator &navigator);
    ~StoryViewing() override;

    Q_INVOKABLE void begin(QObject *screen);                // it goes with that from now on
    Q_INVOKABLE void end();

    // While the user is answering, these only end that.
    Q_INVOKABLE void goNext();
    Q_INVOKABLE void goPrev();

    Q_INVOKABLE void openChatWithAuthor();
    Q_INVOKABLE void openChatWith(qint64 userId);
    Q_INVOKABLE void retryUpload();

    bool isOwn() const { return m_sequence.reel().isOwn; }
    const StoryLook &look() const { return m_look; }
    StoryPlayback *playback() { return &m_playback; }
    StoryReply *reply() { return &m_reply; }
    StoryAudience *audience() { return &m_audience; }
    StoryActions *actions() { return &m_actions; }
    Deferred<> ending() const { return m_ending; }

signals:
    void lookChanged();
    void closeWanted();

private:
    void updateLook();
    void holdAnswer();
    QCoro::Task<> showChat(qint64 userId);

    const StorySurroundings m_around;
    Navigator &m_navigator;
    StorySequence m_sequence;
    StoryPlayback m_playback;
    StoryReply m_reply;
    StoryAudience m_audience;
    StoryActions m_actions;
    StoryLook m_look;
    std::unique_ptr<QObject> m_answer;                      // while one is typed and not sent
    Timer m_aging;
    Deferred<> m_ending;
    Turns m_chats;
};
