/*
 * Signs a client in through a code that another person's session approves. issue creates the code,
 * the client polls look with its token and secret, and scan, confirm or reject change the status
 * in between. Once look sees "confirmed", it opens the session and removes the code. page plays
 * the approving phone in a browser by calling scan and then confirm.
 */
#include "qr_sign_in.h"

#include "accounts.h"
#include "service/world/records.h"

#include <QUuid>

using namespace std::chrono_literals;

namespace standin {

QrSignIn::QrSignIn(World &world)
    : m_world(world)
{
    world.router.addOpen("POST", "/auth/qr", [this](const Call &call) { return issue(call); });
    world.router.addOpen("GET", "/auth/qr/{token}", [this](const Call &call) { return look(call); });
    world.router.addRoot("GET", "/login/qr", [this](const Call &call) { return page(call); });
}

Answer QrSignIn::issue(const Call &call)
{
    const QString token = QUuid::createUuid().toString(QUuid::Id128);
    const QString secret = QUuid::createUuid().toString(QUuid::Id128);
    m_codes[token] = {secret, "pending", 0, call.body};
    m_world.deadlines.after(60s, [=, this] {
        // The entry is marked and not erased, so that later requests get a 410 and not a 404. This
        // also applies to a confirmed code that the client has not collected within the minute.
        if (const auto old = m_codes.find(token); old != m_codes.end())
            old->second.status = "expired";
    });
    return QJsonObject{{"token", token}, {"secret", secret}, {"expires_in", 60}};
}

// Everything that reads or changes an issued code goes through here, so an expired one cannot be
// scanned or confirmed back to life.
QrSignIn::Code &QrSignIn::code(const QString &token)
{
    const auto found = m_codes.find(token);
    if (found == m_codes.end())
        throw Refusal(404, "This code is gone");
    if (found->second.status == u"expired")
        throw Refusal(410, "This code has expired");
    return found->second;
}

Answer QrSignIn::look(const Call &call)
{
    const Code &known = code(call.steps["token"]);
    // A wrong secret gets the same answer as an unknown token.
    if (known.secret != call.query("secret"))
        throw Refusal(404, "This code is gone");
    QJsonObject answer{{"status", known.status}};
    // Set by scan or confirm; 0 means that nobody has taken up the code yet.
    if (known.user != 0)
        answer["scanned_by"] = QJsonObject{{"name", m_world.user(known.user).name}};
    if (known.status == u"confirmed") {
        answer["auth_token"] = m_world.accounts->open(known.user, known.device).token;
        answer["user"] = userRecord(m_world, m_world.user(known.user), known.user);
        // Must come last, as known refers to the erased entry. It makes the code good for one
        // sign-in: the next poll gets a 404.
        m_codes.erase(call.steps["token"]);
    }
    return answer;
}

void QrSignIn::scan(const QString &token, Id user)
{
    code(token).status = "scanned";
    code(token).user = user;
}

void QrSignIn::confirm(const QString &token, Id user)
{
    code(token).status = "confirmed";
    code(token).user = user;
}

void QrSignIn::reject(const QString &token)
{
    code(token).status = "rejected";
}

Answer QrSignIn::page(const Call &call)
{
    const QString token = call.query("t");
    QString text;
    // A missing or non-numeric "user" converts to 0 and leads to the list of accounts, whose links
    // come back here with an id.
    if (const Id user = call.query("user").toLongLong(); user != 0) {
        confirm(token, user);
        text = "<p>Signed in as " + m_world.user(user).name.toHtmlEscaped() + ".</p>";
    } else {
        // Nobody has been chosen yet, so the first account stands in as the scanner; confirm
        // replaces it. An unknown or expired token throws here, before any link is written.
        scan(token, m_world.users.begin()->first);
        for (const auto &[id, person] : m_world.users) {
            if (!person.password.isEmpty())
                text += QString("<p><a href=\"/login/qr?t=%1&amp;user=%2\">Sign in as %3</a></p>")
                    .arg(token.toHtmlEscaped()).arg(id).arg(person.name.toHtmlEscaped());
        }
    }
    return {200, "<!doctype html><meta charset=utf-8><title>Sign in</title>" + text.toUtf8(), "text/html; charset=utf-8"};
}

}
