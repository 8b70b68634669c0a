#pragma once

#include "service/world/world.h"

namespace standin {

// Binding a telephone number: by a code, or by a call that the user makes.
class Phone
{
public:
    explicit Phone(World &world);

    void receiveCall(Id user);                          // the user rings the number that was shown

private:
    struct Wish
    {
        QString number;
        QString code;
        bool hasCalled = false;
    };

    Answer sendCode(const Call &call, const QString &number, const QString &subject);
    void checkCode(const Call &call);
    QJsonObject bind(Id user);

    World &m_world;
    std::map<Id, Wish> m_wishes;
};

}
