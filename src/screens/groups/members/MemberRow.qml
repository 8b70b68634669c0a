import QtQuick
import Kolta.Ui
import Kolta.Screens

// A member of a group, with their role and what they may not do.
PersonRow {
    id: row

    property memberLook member
    readonly property real userId: member.userId
    readonly property bool isRestricted: member.isBlocked || member.isMuted

    objectName: "member" + userId
    onUserIdChanged: focus = false          // the keyboard was with somebody else
    sidePadding: 12
    name: member.name
    nameColor: member.isBlocked ? Theme.textSecondaryColor : Theme.foregroundColor
    nameFont { pixelSize: 16; weight: 400 }
    subtitle: member.stateText
    subtitleColor: isRestricted ? Qt.alpha(Theme.dangerRowColor, 0.7) : member.isSmart ? Theme.smartColor : Theme.accentTextColor
    avatarSize: 42
    avatarUrl: member.avatarUrl
    avatar.color: Qt.alpha(Theme.textSecondaryColor, 0.2)
    onAvatar: Loader {
        anchors { right: parent.right; bottom: parent.bottom }
        active: row.member.isOnline
        sourceComponent: PresenceDot {
            size: 13
            ringColor: Theme.cardColor
            dotColor: row.member.isSmart ? Theme.smartColor : Theme.accentColor
            platform: row.member.device
        }
    }

    Loader {
        anchors.verticalCenter: parent.verticalCenter
        active: row.member.roleText !== ""
        visible: active
        sourceComponent: Rectangle {
            width: role.width + 16
            height: role.height + 6
            radius: 8
            color: Qt.alpha(row.member.isCreator ? Theme.ownerColor : Theme.accentColor, 0.15)

            Label {
                id: role
                anchors.centerIn: parent
                text: row.member.roleText
                color: row.member.isCreator ? Theme.ownerColor : Theme.accentTextColor
                font { pixelSize: 11; weight: 600 }
            }
        }
    }
    Loader {
        anchors.verticalCenter: parent.verticalCenter
        active: row.isRestricted
        visible: active
        sourceComponent: Icon {
            name: row.member.isBlocked ? "block" : "volume_off"
            size: 16
            color: Qt.alpha(Theme.dangerRowColor, 0.5)
        }
    }
}
