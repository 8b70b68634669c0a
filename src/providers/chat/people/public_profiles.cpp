/*
 * Caches profiles by user id for the session. fetchUserInfo() fills the cache once per person, and
 * patchUserInfo() keeps a cached profile up to date, so no second request is needed.
 */
#include "public_profiles.h"

#include "providers/chat/chat_parts.h"
#include "services/chat/user_patch.h"
#include "services/transport/api_service.h"
#include "utils/json.h"

#include <QDebug>

QCoro::Task<> PublicProfiles::fetchUserInfo(qint64 userId)
{
    if (m_users.contains(userId))
        co_return;
    const Turn turn = m_parts.session.generation.current();
    try {
        const QJsonObject answer = co_await m_parts.services.api.getUserInfo(userId);
        // An empty answer isn't stored, so the next call asks again.
        if (!turn.isCurrent() || answer.isEmpty())
            co_return;
        m_users.insert(userId, User::fromJson(json::unwrapped(answer, {"data", "user"}).toObject()));
        m_parts.notify();
    } catch (const std::exception &failure) {
        qWarning().noquote() << "Failed to fetch user info:" << failure.what();
    }
}

std::optional<User> PublicProfiles::getUserInfo(qint64 userId) const
{
    const auto found = m_users.constFind(userId);
    return found == m_users.cend() ? std::nullopt : std::optional(*found);
}

bool PublicProfiles::patchUserInfo(const UserPatch &patch)
{
    const auto known = m_users.find(patch.userId);
    // A profile that wasn't fetched isn't created from a patch, which holds only what changed;
    // fetchUserInfo() would take it for complete.
    if (known == m_users.end())
        return false;
    *known = patch.apply(*known);
    return true;
}
