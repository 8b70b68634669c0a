#pragma once

#include "service/world/world.h"

namespace standin {

// Previews of web pages, and the answers to the official account's questions.
class Links
{
public:
    explicit Links(World &world);

    void setPreview(const QString &address, const QJsonObject &preview) { m_previews[address] = preview; }

private:
    Answer preview(const Call &call);
    Answer answerOfficial(const Call &call);

    World &m_world;
    QHash<QString, QJsonObject> m_previews;
};

}
