#pragma once

#include "service/post.h"
#include "service/world/world.h"

namespace standin {

// One sign-in on one device.
struct Session
{
    Id id = 0;
    Id user = 0;
    QString token;
    QJsonObject device;                 // as the client described it
    QDateTime createdAt;
    QDateTime lastActiveAt;
};

// Registration, sign-in and out, the sessions of each account, forgotten passwords.
class Accounts
{
public:
    explicit Accounts(World &world);

    User &add(const QString &name, const QString &email, const QString &password);
    User &addOfficial(const QString &name);             // the service's own account
    Session &open(Id user, const QJsonObject &device);
    void end(const QString &token) { m_sessions.erase(token); }
    void endAll(Id user, const QString &except = {});      // their sockets are closed, too

    Id userOf(const QString &token) const;              // 0 for an unknown token
    Id sessionOf(const QString &token) const;
    QString deviceOf(const QString &token) const;
    void touch(const QString &token);                   // it was used just now

    void send(const Letter &letter);
    const QList<Letter> &letters() const { return m_letters; }
    std::function<void(const Letter &)> onLetter;

private:
    int dismiss(const std::function<bool(const Session &)> &isMeant);      // answers how many
    Answer logIn(const Call &call);
    Answer signUp(const Call &call);
    Answer forgotPassword(const Call &call);
    Answer resetPassword(const Call &call);
    Answer deleteAccount(const Call &call);
    QJsonArray sessions(const Call &call) const;
    User *byLogin(const QJsonObject &body);
    QString newZid();

    World &m_world;
    std::map<QString, Session> m_sessions;              // by token
    QHash<Id, QString> m_codes;                         // for new passwords
    QList<Letter> m_letters;
    int m_lastZid = 4100;
};

void checkNewPassword(const QJsonObject &body);         // refuses a weak or mistyped one
void checkBirthDate(const QJsonObject &body);           // refuses one to come
QString newCode(int digits);

}
