#pragma once

#include "models/user.h"

#include <QCoroTask>

struct ChatParts;
struct UserPatch;

// Other people's public profiles, as far as somebody looked at them.
class PublicProfiles
{
public:
    explicit PublicProfiles(ChatParts &parts) : m_parts(parts) {}

    QCoro::Task<> fetchUserInfo(qint64 userId);
    std::optional<User> getUserInfo(qint64 userId) const;
    bool patchUserInfo(const UserPatch &patch);                     // false when it wasn't fetched
    void forgetUserInfo(qint64 userId) { m_users.remove(userId); }

    void reset() { m_users.clear(); }

private:
    ChatParts &m_parts;
    QHash<qint64, User> m_users;
};
