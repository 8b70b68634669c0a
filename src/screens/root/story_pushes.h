#pragma once

#include "models/story.h"

#include <QCoroTask>
#include <QObject>

class PushPort;
class SessionProviders;
class Texts;

// Stands in for the push service, which no desktop has: tells the notifications of new stories while the window is away,
// and takes away those of stories that are gone or were watched.
class StoryPushes : public QObject
{
    Q_OBJECT

public:
    StoryPushes(SessionProviders &providers, const Texts &texts, PushPort &port);

private:
    QCoro::Task<> tellOf(Story story);
    bool isWanted(qint64 authorId) const;

    SessionProviders &m_providers;
    const Texts &m_texts;
    PushPort &m_port;
};
