/*
 * Keeps the accounts and their sign-ins and answers the requests about them. The constructor binds
 * each route to a handler. The handlers find a user through byLogin or call.me and report bad
 * input by throwing a Refusal. Users live in the shared World, while sessions, reset codes and
 * sent letters are kept here, the sessions keyed by token. Registration runs in two steps: signUp
 * stores an unconfirmed user and sends a letter, and logIn refuses that user until the
 * confirmation path has been opened. A forgotten password likewise needs forgotPassword first,
 * then resetPassword with the code.
 */
#include "accounts.h"

#include "service/world/records.h"
#include "stories.h"

#include <QRandomGenerator>
#include <QUuid>

using namespace std::chrono_literals;

namespace standin {

// Builds the code digit by digit as text, so leading zeros survive: 0, 4, 7 gives "047", not 47. A
// count of zero or less gives an empty string.
QString newCode(int digits)
{
    QString code;
    while (code.size() < digits)
        code += QString::number(QRandomGenerator::global()->bounded(10));
    return code;
}

// The checks run from the coarsest to the finest and the first failure is the one reported. Seven
// characters are refused, eight pass, and the confirmation must be equal to the letter, case
// included.
void checkNewPassword(const QJsonObject &body)
{
    const QString password = body["password"].toString();
    if (password.isEmpty())
        throw Refusal::field("password", "The password field is required.");
    if (password.size() < 8)
        throw Refusal::field("password", "The password must be at least 8 characters.");
    if (password != body["password_confirmation"].toString())
        throw Refusal::field("password", "The password confirmation does not match.");
}

void checkBirthDate(const QJsonObject &body)
{
    const QString text = body["birth_date"].toString();
    const QDate date = QDate::fromString(text, Qt::ISODate);
    // A missing date passes, since the field is optional. Text that is no real ISO date, such as
    // "2001-02-30", is refused, and so is a day after today; today itself is accepted.
    if (!text.isEmpty() && (!date.isValid() || date > QDate::currentDate()))
        throw Refusal::field("birth_date", "The birth date must be a date before tomorrow.");
}

Accounts::Accounts(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.addOpen("POST", "/login", [this](const Call &call) { return logIn(call); });
    router.addOpen("POST", "/register", [this](const Call &call) { return signUp(call); });
    router.addOpen("POST", "/forgot-password", [this](const Call &call) { return forgotPassword(call); });
    router.addOpen("POST", "/reset-password", [this](const Call &call) { return resetPassword(call); });
    router.add("GET", "/me", [this](const Call &call) { return userRecord(m_world, m_world.user(call.me), call.me); });
    router.add("POST", "/logout", [this](const Call &call) {
        end(call.request.token());
        return Answer();
    });
    router.add("DELETE", "/user/account", [this](const Call &call) { return deleteAccount(call); });
    router.add("GET", "/sessions", [this](const Call &call) { return sessions(call); });
    router.add("DELETE", "/sessions/others", [this](const Call &call) {
        endAll(call.me, call.request.token());
        return Answer();
    });
    router.add("DELETE", "/sessions/{session}", [this](const Call &call) {
        const Id id = call.id("session");
        // Both the id and the owner must match, so somebody else's session gets the same 404 as
        // one that doesn't exist. The count from dismiss tells whether there was a match.
        if (dismiss([&](const Session &session) { return session.id == id && session.user == call.me; }) == 0)
            throw Refusal(404, "Session not found");
        return Answer();
    });
    // This is the path that signUp puts into its letter. Opening it a second time changes nothing.
    router.addRoot("GET", "/confirm/{user}", [this](const Call &call) -> Answer {
        m_world.user(call.id("user")).isConfirmed = true;
        return {200, "<p>The account is confirmed.</p>", "text/html; charset=utf-8"};
    });
}

User &Accounts::add(const QString &name, const QString &email, const QString &password)
{
    User user;
    user.id = m_world.newId();
    user.name = name;
    user.email = email;
    user.password = password;
    user.zid = newZid();
    user.createdAt = QDateTime::currentDateTimeUtc();
    // The reference returned is to the stored user, not to the local one, so callers such as
    // addOfficial and signUp can go on filling it in.
    return m_world.users[user.id] = user;
}

User &Accounts::addOfficial(const QString &name)
{
    // Without an email and a password this account can't sign in, as logIn turns down an empty
    // stored password. The number that add drew for it is replaced and not given out again.
    User &user = add(name, {}, {});
    user.zid = "0000";
    user.isOfficial = true;
    return user;
}

QString Accounts::newZid()
{
    // Increments before use, so the first number handed out is 4101.
    return QString::number(++m_lastZid);
}

Session &Accounts::open(Id user, const QJsonObject &device)
{
    Session session;
    session.id = m_world.newId();
    session.user = user;
    // Two UUIDs of 32 hex digits each make a token of 64 characters. It is also the key in
    // m_sessions, so it must not change while the session is stored.
    session.token = QUuid::createUuid().toString(QUuid::Id128) + QUuid::createUuid().toString(QUuid::Id128);
    session.device = device;
    session.createdAt = session.lastActiveAt = QDateTime::currentDateTimeUtc();
    return m_sessions[session.token] = session;
}

void Accounts::endAll(Id user, const QString &except)
{
    dismiss([&](const Session &session) { return session.user == user && session.token != except; });
}

int Accounts::dismiss(const std::function<bool(const Session &)> &isMeant)
{
    // The tokens are gathered first because end() erases from m_sessions, which would invalidate
    // the iterator of a loop still running over it. The session goes before the hub is told to
    // dismiss its token.
    QStringList tokens;
    for (const auto &[token, session] : m_sessions) {
        if (isMeant(session))
            tokens << token;
    }
    for (const QString &token : tokens) {
        end(token);
        m_world.hub.dismiss(token);
    }
    return int(tokens.size());
}

Id Accounts::userOf(const QString &token) const
{
    const auto found = m_sessions.find(token);
    return found == m_sessions.end() ? 0 : found->second.user;
}

Id Accounts::sessionOf(const QString &token) const
{
    const auto found = m_sessions.find(token);
    return found == m_sessions.end() ? 0 : found->second.id;
}

QString Accounts::deviceOf(const QString &token) const
{
    const auto found = m_sessions.find(token);
    return found == m_sessions.end() ? QString() : found->second.device["device_id"].toString();
}

void Accounts::touch(const QString &token)
{
    if (const auto found = m_sessions.find(token); found != m_sessions.end())
        found->second.lastActiveAt = QDateTime::currentDateTimeUtc();
}

void Accounts::send(const Letter &letter)
{
    // Stored before the callback runs, so a listener that looks at letters() already finds this
    // one there.
    m_letters << letter;
    if (onLetter)
        onLetter(letter);
}

// Finds a user by zid if the body has one, otherwise by email regardless of case; with both given,
// the email is ignored. Deleted users are passed over, and null means that nobody matched.
User *Accounts::byLogin(const QJsonObject &body)
{
    const QString zid = body["zid"].toString();
    const QString email = body["email"].toString().toLower();
    for (auto &[id, user] : m_world.users) {
        // An empty email must match nobody, or a body with neither field would find an account
        // stored without an address.
        if (!user.isDeleted && (zid.isEmpty() ? !email.isEmpty() && user.email.toLower() == email : user.zid == zid))
            return &user;
    }
    return nullptr;
}

Answer Accounts::logIn(const Call &call)
{
    const User *user = byLogin(call.body);
    // An unknown user and a wrong password get the same answer. Confirmation is checked only
    // afterwards, so that message reaches only those who know the password.
    if (!user || user->password.isEmpty() || user->password != call.text("password"))
        throw Refusal::field("email", "These credentials do not match our records.");
    if (!user->isConfirmed)
        throw Refusal::field("email", "Подтвердите почту: откройте ссылку из письма.");
    QJsonObject device;
    // Just these fields are kept with the session, so the password in the same body isn't.
    // deviceOf later reads device_id from here.
    for (const QString key : {"platform", "device_id", "app_version", "device_name", "os_version"})
        device[key] = call.body[key];
    return QJsonObject{{"token", open(user->id, device).token}, {"user", userRecord(m_world, *user, user->id)}};
}

Answer Accounts::signUp(const Call &call)
{
    const QString email = call.text("email").trimmed();
    if (call.text("name").trimmed().isEmpty())
        throw Refusal::field("name", "The name field is required.");
    if (email.isEmpty())
        throw Refusal::field("email", "The email field is required.");
    // Goes through byLogin, so "Ann@x" counts as taken once "ann@x" exists, while the address of a
    // deleted account is free again.
    if (byLogin({{"email", email}}))
        throw Refusal::field("email", "The email has already been taken.");
    checkNewPassword(call.body);
    checkBirthDate(call.body);
    User &user = add(call.text("name").trimmed(), email, call.text("password"));
    user.birthDate = call.text("birth_date");
    user.isConfirmed = false;
    send({email, "Confirm the address", {}, QString("/confirm/%1").arg(user.id)});
    return QJsonObject{{"message", "Письмо со ссылкой отправлено"}, {"zid", user.zid}};
}

Answer Accounts::forgotPassword(const Call &call)
{
    const User *user = byLogin(call.body);
    if (!user)
        throw Refusal(404, "User not found");
    // A new request replaces the earlier code, so only the latest one works.
    const QString code = m_codes[user->id] = newCode(6);
    // The timer removes the code only if it is still its own. With requests at minute 0 and minute
    // 10, the first timer fires at 15, sees another code and leaves it; the second removes it at
    // 25.
    m_world.deadlines.after(15min, [this, id = user->id, code] {
        if (m_codes.value(id) == code)
            m_codes.remove(id);
    });
    send({user->email, "A new password", code, {}});
    return QJsonObject{{"message", "Код отправлен"}};
}

Answer Accounts::resetPassword(const Call &call)
{
    User *user = byLogin(call.body);
    // contains() comes before operator[], which would otherwise add an empty code for this user.
    if (!user || !m_codes.contains(user->id) || m_codes[user->id] != call.text("code"))
        throw Refusal::field("code", "Неверный или просроченный код");
    // Checked before the code is used up, so after a refused password the same code can be tried
    // again. Success removes it.
    checkNewPassword(call.body);
    user->password = call.text("password");
    m_codes.remove(user->id);
    return QJsonObject{{"message", "Пароль изменён"}};
}

Answer Accounts::deleteAccount(const Call &call)
{
    User &user = m_world.user(call.me);
    // The user stays in the world, only marked and stripped of the login data, so records that
    // refer to the id can still be built.
    user.isDeleted = true;
    user.email.clear();
    user.password.clear();
    m_world.stories->removeAll(call.me);
    // Must come before endAll, which would otherwise find this session as well and have the hub
    // dismiss its token.
    end(call.request.token());                          // its own client closes the socket
    endAll(call.me);
    return {};
}

QJsonArray Accounts::sessions(const Call &call) const
{
    QJsonArray list;
    for (const auto &[token, session] : m_sessions) {
        if (session.user != call.me)
            continue;
        QJsonObject record = session.device;
        // The device id stays internal; the other fields go out as the client gave them. The list
        // follows the order of the tokens in the map, not the time of sign-in.
        record.remove("device_id");
        record["id"] = session.id;
        record["ip"] = "127.0.0.1";
        record["location"] = "Москва";
        record["created_at"] = timeText(session.createdAt);
        record["last_active_at"] = timeText(session.lastActiveAt);
        record["current"] = token == call.request.token();
        list << record;
    }
    return list;
}

}
