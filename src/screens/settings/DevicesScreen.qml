import QtQuick
import Kolta.Ui
import Kolta.Screens

// The devices on which the account is signed in. Pulled down, or with F5, the list is asked for again.
Page {
    id: screen

    component Caption: ProfileSectionTitle {
        topPadding: 12
        font.capitalization: Font.AllUppercase
    }
    component Hint: Label {
        width: parent.width
        padding: 20
        color: Theme.textSecondaryColor
        font.pixelSize: 14
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
    }

    function ask(title, message, end) {
        question.title = title
        question.message = message
        question.end = end
        question.open()
    }

    objectName: "devicesScreen"
    closesOnEscape: true
    Keys.onPressed: event => {
        event.accepted = event.key === Qt.Key_F5
        if (event.accepted)
            devices.load()
    }

    SignedInDevices {
        id: devices
    }
    ConfirmDialog {
        id: question

        property var end

        confirmText: Texts.endSession
        cancelText: Texts.keepSession
        isDanger: true
        onAccepted: end()
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
        transparent: true
    }
    AppBar {
        id: bar
        anchors { top: titleBar.bottom; horizontalCenter: parent.horizontalCenter }
        width: Math.min(parent.width, list.maximumWidth)
        title: Texts.devices
    }
    ScrollColumn {
        id: list
        objectName: "deviceList"
        anchors { left: parent.left; right: parent.right; top: bar.bottom; bottom: parent.bottom }
        focus: true
        spacing: 8
        bottomPadding: 24
        boundsBehavior: Flickable.DragOverBounds
        onDragEnded: if (verticalOvershoot < -48) devices.load()

        Item {
            width: parent.width
            height: 96
            visible: devices.isWaiting

            HoneycombLoader {
                anchors.centerIn: parent
                size: 28
                strokeWidth: 2
            }
        }
        Pressable {
            objectName: "devicesError"
            width: parent.width
            height: error.height
            visible: devices.error !== ""
            radius: 16
            Accessible.role: Accessible.Button
            Accessible.name: devices.error
            onClicked: devices.load()

            Hint {
                id: error
                objectName: "devicesErrorText"
                text: devices.error
            }
        }
        Hint {
            objectName: "devicesUnoffered"
            visible: devices.isUnoffered
            text: Texts.devicesNotOffered
        }
        Caption {
            visible: current.count > 0
            text: Texts.thisDevice
        }
        ProfileCard {
            width: parent.width

            Repeater {
                id: current
                model: devices.current
                SessionTile {}
            }
        }
        Caption {
            visible: others.count > 0
            text: Texts.otherDevices
        }
        ProfileCard {
            width: parent.width

            Repeater {
                id: others
                model: devices.others

                SessionTile {
                    id: tile

                    ProfileTrailingIcon {
                        objectName: "endSession" + tile.record.id
                        icon: "close"
                        label: Texts.endSession
                        onClicked: {
                            const id = tile.record.id
                            screen.ask(Texts.endSessionQuestion, Texts.endSessionHint.arg(tile.record.title), () => devices.terminate(id))
                        }
                    }
                }
            }
        }
        TextButton {
            objectName: "endOtherSessions"
            width: parent.width
            height: 44
            visible: others.count > 0
            text: Texts.endOtherSessions
            textColor: Theme.refusalColor
            onClicked: screen.ask(Texts.endOtherSessionsQuestion, Texts.endOtherSessionsHint, () => devices.terminateOthers())
        }
        Hint {
            objectName: "noOtherDevices"
            visible: current.count > 0 && others.count === 0
            text: Texts.noOtherDevices
        }
    }
    HoneycombLoader {                       // how far the list is pulled
        anchors { top: list.top; topMargin: 8; horizontalCenter: parent.horizontalCenter }
        visible: list.dragging && progress > 0
        opacity: progress
        progress: Math.min(1, Math.max(0, -list.verticalOvershoot / 48))
        strokeWidth: 2
    }
}
