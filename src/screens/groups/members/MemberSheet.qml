import QtQuick
import Kolta.Ui
import Kolta.Screens

// One member of a group, and what the user may do with them.
Sheet {
    id: sheet

    required property MemberActions actions
    property memberLook member
    property memberRights rights
    signal removalWanted(string name, var userId)

    function show(look) {
        member = look
        rights = actions.rightsOver(look)
        open()
    }
    function act(deed) {
        close()
        deed(member)
    }

    objectName: "memberSheet"
    radius: 20
    bottomPadding: 0
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)

    ScrollColumn {                          // in a low window
        width: parent.width
        height: Math.min(contentHeight, sheet.height - 76)
        interactive: contentHeight > height
        sidePadding: 0
        bottomPadding: 16
        spacing: 14

        PersonRow {
            width: parent.width
            height: Math.max(52, implicitHeight - 16)
            sidePadding: 0
            isPressable: false
            name: sheet.member.name
            nameFont { pixelSize: 17; weight: 600 }
            avatarSize: 52
            avatarUrl: sheet.member.avatarUrl
            avatar.letterSize: 20
            below: [
                Label {
                    objectName: "memberOwnName"
                    width: parent.width
                    visible: text !== ""
                    text: sheet.member.ownName
                    color: Qt.alpha(Theme.textSecondaryColor, 0.7)
                    font.pixelSize: 13
                },
                ZidLabel {
                    visible: zid !== ""
                    zid: sheet.member.zid
                    size: 13
                    prefix: "ZID "
                }
            ]
        }
        ProfileCard {
            width: parent.width

            ProfileNavRow {
                objectName: "memberProfile"
                icon: "person_outline"
                title: Texts.memberProfile
                onClicked: sheet.act(sheet.actions.showProfile)
            }
            ProfileNavRow {
                objectName: "writeToMember"
                visible: sheet.rights.canWrite
                icon: "chat_bubble_outline"
                title: Texts.writeToPerson
                onClicked: sheet.act(sheet.actions.write)
            }
            ProfileNavRow {
                objectName: "callMember"
                visible: sheet.rights.canCall
                icon: "call"
                title: Texts.memberCall
                onClicked: sheet.act(member => CurrentCall.start(member.userId, "audio"))
            }
        }
        Column {
            width: parent.width
            visible: sheet.rights.canModerate
            spacing: 14

            ProfileSectionTitle {
                bottomPadding: -6
                text: Texts.memberModeration
            }
            ProfileCard {
                width: parent.width

                ProfileNavRow {
                    objectName: "muteMember"
                    icon: sheet.member.isMuted ? "volume_up" : "volume_off"
                    title: sheet.member.isMuted ? Texts.allowWriting : Texts.forbidWriting
                    onClicked: sheet.act(sheet.actions.toggleMute)
                }
                ProfileNavRow {
                    objectName: "promoteMember"
                    visible: sheet.rights.canChangeRole
                    icon: sheet.member.isAdmin ? "remove_moderator" : "shield"
                    title: sheet.member.isAdmin ? Texts.memberDemote : Texts.memberPromote
                    onClicked: sheet.act(sheet.actions.toggleAdmin)
                }
                ProfileNavRow {
                    objectName: "memberHistory"
                    icon: sheet.member.seesHistory ? "visibility_off" : "history"
                    title: sheet.member.seesHistory ? Texts.memberCloseHistory : Texts.memberOpenHistory
                    onClicked: sheet.act(sheet.actions.toggleHistory)
                }
            }
            ProfileCard {
                width: parent.width

                ProfileDangerRow {
                    objectName: "removeMember"
                    icon: "person_remove"
                    label: Texts.removeFromGroup
                    onClicked: sheet.act(member => sheet.removalWanted(member.name, member.userId))
                }
                ProfileDangerRow {
                    objectName: "blockMember"
                    icon: sheet.member.isBlocked ? "lock_open" : "block"
                    label: sheet.member.isBlocked ? Texts.memberUnblock : Texts.memberBlock
                    color: sheet.member.isBlocked ? Theme.accentTextColor : Theme.dangerRowColor
                    onClicked: sheet.act(sheet.actions.toggleBlock)
                }
            }
        }
    }
}
