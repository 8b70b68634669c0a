#pragma once

#include "service/world/world.h"

namespace standin {

// Sign-in by a code that a signed-in phone scans. The address in the code opens a page that plays the phone.
class QrSignIn
{
public:
    explicit QrSignIn(World &world);

    void scan(const QString &token, Id user);
    void confirm(const QString &token, Id user);
    void reject(const QString &token);

private:
    struct Code
    {
        QString secret;
        QString status = "pending";
        Id user = 0;
        QJsonObject device;
    };

    Answer issue(const Call &call);
    Answer look(const Call &call);
    Answer page(const Call &call);
    Code &code(const QString &token);

    World &m_world;
    std::map<QString, Code> m_codes;
};

}
