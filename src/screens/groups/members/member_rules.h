#pragma once

#include "models/chat.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

// Who looks at the members of a group.
struct MemberViewer
{
    std::optional<qint64> id;
    bool makesAudioCalls = true;
};

// What can be done with one member, beyond looking at the profile.
struct MemberRights
{
    Q_GADGET
    QML_VALUE_TYPE(memberRights)
    Q_PROPERTY(bool canWrite MEMBER canWrite CONSTANT)
    Q_PROPERTY(bool canCall MEMBER canCall CONSTANT)
    Q_PROPERTY(bool canModerate MEMBER canModerate CONSTANT)        // silence, open the history, remove, block
    Q_PROPERTY(bool canChangeRole MEMBER canChangeRole CONSTANT)

public:
    bool canWrite = false;
    bool canCall = false;
    bool canModerate = false;
    bool canChangeRole = false;

    static MemberRights of(const MemberViewer &viewer, const Chat &group, const User &member);
};

// The places of a group's members in the order in which they are listed: its creator, the administrators, the others, and
// at last those who are blocked.
QList<int> memberOrder(const Chat &group);
