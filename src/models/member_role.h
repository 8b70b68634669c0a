#pragma once

#include <QString>

#include <optional>

// What somebody may do in a group, the least first.
enum class MemberRole { member, admin, owner };

QString nameOf(std::optional<MemberRole> role);             // as the service writes it; null without one
std::optional<MemberRole> memberRoleOf(QStringView name);
