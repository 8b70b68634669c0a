#pragma once

#include "services/account/account_part.h"

#include <QObject>

class AuthProvider;
class StoriesFeedProvider;
class WebSocketService;
struct Story;

// Keeps the feed up with what the socket tells of stories, as long as somebody is signed in.
class StoryEvents : public QObject, public AccountPart
{
    Q_OBJECT
public:
    StoryEvents(WebSocketService &socket, StoriesFeedProvider &feed, const AuthProvider &auth);

    void forgetAccount() override { m_isListening = false; }
    void resumeAccount() override { m_isListening = true; }

signals:
    void storyCreated(const Story &story);  // one that the feed didn't have
    void storyDeleted(qint64 storyId);      // or its day is over

private:
    bool m_isListening = false;
};
