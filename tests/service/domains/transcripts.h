#pragma once

#include "service/world/world.h"

namespace standin {

// Speech to text. A test chooses how it goes.
class Transcripts
{
public:
    enum Course { InSteps, AtOnce, Empty, Never };

    explicit Transcripts(World &world);

    Course course = InSteps;
    QString text = "Это расшифровка голосового сообщения.";

private:
    Answer start(const Call &call);
    void move(Id user, Id message, const QJsonObject &state);

    World &m_world;
    QHash<Id, QJsonObject> m_states;                    // by message
};

}
