#include "member_role.h"

#include <algorithm>
#include <iterator>

static constexpr QStringView s_names[] = {u"member", u"admin", u"owner"};

QString nameOf(std::optional<MemberRole> role)
{
    return role ? s_names[int(*role)].toString() : QString();
}

std::optional<MemberRole> memberRoleOf(QStringView name)
{
    const auto found = std::find(std::begin(s_names), std::end(s_names), name);
    return found == std::end(s_names) ? std::nullopt : std::optional(MemberRole(found - std::begin(s_names)));
}
