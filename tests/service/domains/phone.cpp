/*
 * Serves the routes that bind, change or release a user's telephone number. Each attempt is one
 * entry in m_wishes under the user's id, so a newer request replaces the older one. sendCode or
 * request-wcall makes the entry, checkCode or receiveCall proves it, and bind copies its number to
 * the user and uses it up. Deadlines clear entries that nobody finishes.
 */
#include "phone.h"

#include "accounts.h"
#include "service/world/records.h"

#include <QRegularExpression>

using namespace std::chrono_literals;

namespace standin {

Phone::Phone(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("POST", "/profile/phone/request-verify", [this](const Call &call) {
        return sendCode(call, call.text("phone"), "Last digits of the caller");
    });
    router.add("POST", "/profile/phone/request-sms", [this](const Call &call) {
        return sendCode(call, call.text("phone"), "Text message");
    });
    router.add("POST", "/profile/phone/request-change", [this](const Call &call) {
        return sendCode(call, m_world.user(call.me).phone, "Last digits of the caller");
    });
    router.add("POST", "/profile/phone/confirm", [this](const Call &call) {
        checkCode(call);
        // checkCode has already thrown if there is no entry, so the [] lookup cannot create an
        // empty one here. The code proves only the number it was sent to, hence the comparison.
        if (m_wishes[call.me].number != call.text("phone"))
            throw Refusal::field("phone", "Код отправлен на другой номер");
        return bind(call.me);
    });
    router.add("POST", "/profile/phone/confirm-change", [this](const Call &call) {
        checkCode(call);
        m_world.user(call.me).phone.clear();
        return Answer();
    });
    router.add("POST", "/profile/phone/request-wcall", [this](const Call &call) {
        // This wish has a number but no code, so checkCode refuses it and only receiveCall can
        // complete it.
        m_wishes[call.me] = {call.text("phone")};
        m_world.deadlines.after(300s, [this, me = call.me] { m_wishes.erase(me); });
        m_world.accounts->send({call.text("phone"), "Waiting for a call", {}, {}});
        return QJsonObject{{"call_number", "+78005553535"}};
    });
    router.add("POST", "/profile/phone/check-wcall", [this](const Call &call) {
        const auto wish = m_wishes.find(call.me);
        // A wish that ran out, was already bound or was never made gives the same answer.
        if (wish == m_wishes.end())
            return QJsonObject{{"status", "timeout"}};
        if (!wish->second.hasCalled)
            return QJsonObject{{"status", "pending"}};
        return QJsonObject{{"status", "verified"}, {"user", bind(call.me)}};
    });
}

void Phone::receiveCall(Id user)
{
    if (const auto wish = m_wishes.find(user); wish != m_wishes.end())
        wish->second.hasCalled = true;
}

Answer Phone::sendCode(const Call &call, const QString &number, const QString &subject)
{
    if (!QRegularExpression("^\\+7\\d{10}$").match(number).hasMatch())
        throw Refusal::field("phone", "Неверный номер телефона");
    for (const auto &[id, user] : m_world.users) {
        // The caller's own number is let through; request-change needs that, as it sends the code
        // to the number already bound.
        if (id != call.me && user.phone == number)
            throw Refusal::field("phone", "Этот номер уже привязан к другому аккаунту");
    }
    const QString code = newCode(4);
    m_wishes[call.me] = {number, code};
    m_world.deadlines.after(15min, [=, this, me = call.me] {
        // The user may have asked again within the 15 minutes. Comparing codes keeps the first
        // request's timer from erasing the second request's wish.
        if (const auto wish = m_wishes.find(me); wish != m_wishes.end() && wish->second.code == code)
            m_wishes.erase(wish);
    });
    m_world.accounts->send({number, subject, code, {}});
    return QJsonObject{{"message", "Код отправлен"}};
}

void Phone::checkCode(const Call &call)
{
    const auto wish = m_wishes.find(call.me);
    // Without the isEmpty test, an empty "code" in the request would match a wish made by
    // request-wcall.
    if (wish == m_wishes.end() || wish->second.code.isEmpty() || wish->second.code != call.text("code"))
        throw Refusal::field("code", "Неверный код");
}

QJsonObject Phone::bind(Id user)
{
    User &person = m_world.user(user);
    person.phone = m_wishes[user].number;
    // Erased only after the number was copied; from here on the same code or call cannot bind
    // again.
    m_wishes.erase(user);
    return userRecord(m_world, person, user);
}

}
