/*
 * Describes a member as a plain value that can be handed to QML and back. MemberLook::of() fills
 * it from the records, GroupMembers::at() adds the place, and MemberActions takes it as the state
 * that the user saw. It is a snapshot and doesn't follow the group.
 */
#pragma once

#include "models/chat.h"
#include "models/user_status.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

// A member of a group, as a row and the member's sheet show them.
struct MemberLook
{
    Q_GADGET
    QML_VALUE_TYPE(memberLook)
    Q_PROPERTY(qint64 userId MEMBER id CONSTANT)
    Q_PROPERTY(int place MEMBER place CONSTANT)                     // in the list
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString ownName MEMBER ownName CONSTANT)             // where `name` is one that the user gave; else ""
    Q_PROPERTY(QString zid MEMBER zid CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(QString device MEMBER device CONSTANT)
    Q_PROPERTY(QString stateText READ stateText CONSTANT)
    Q_PROPERTY(QString roleText READ roleText CONSTANT)
    Q_PROPERTY(bool isCreator MEMBER isCreator CONSTANT)
    Q_PROPERTY(bool isAdmin MEMBER isAdmin CONSTANT)
    Q_PROPERTY(bool isBlocked MEMBER isBlocked CONSTANT)
    Q_PROPERTY(bool isMuted MEMBER isMuted CONSTANT)
    Q_PROPERTY(bool seesHistory MEMBER seesHistory CONSTANT)
    Q_PROPERTY(bool isOnline MEMBER isOnline CONSTANT)
    Q_PROPERTY(bool isSmart MEMBER isSmart CONSTANT)

public:
    // By this MemberActions finds the member again. It is 0 in the empty look that
    // GroupMembers::at() gives for a place out of range.
    qint64 id = 0;
    // Counts from 0 in the order that memberOrder() gives, not in the group's own list.
    int place = 0;
    QString name;
    QString ownName;
    QString zid;
    QString avatarUrl;
    QString device;
    bool isCreator = false;
    bool isAdmin = false;
    bool isBlocked = false;
    bool isMuted = false;
    bool seesHistory = false;
    // False for a blocked member, whatever their status says.
    bool isOnline = false;
    bool isSmart = false;

    static MemberLook of(const Chat &group, const User &member, const QString &nickname, const std::optional<UserStatus> &status);

    // Empty for a member who is offline and neither blocked nor muted.
    QString stateText() const;
    QString roleText() const;

    // Compares the place too, so a member who only moves in the list counts as changed.
    bool operator==(const MemberLook &) const = default;
};
