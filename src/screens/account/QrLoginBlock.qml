import QtQuick
import Kolta.Ui
import Kolta.Screens

// Lets a phone on which somebody is signed in sign this program in, too.
Column {
    id: block

    readonly property bool isAvailable: login.status !== QrLogin.Unsupported
    readonly property bool isScanned: login.status === QrLogin.Scanned
    readonly property bool hasCode: login.status === QrLogin.Pending || isScanned
    property string shownPayload            // stays until the next one is there
    property string formerPayload

    visible: isAvailable
    spacing: 14

    QrLogin {
        id: login
        isUnseen: block.Window.visibility === Window.Hidden || block.Window.visibility === Window.Minimized
        onChanged: {
            if (payload === "" || payload === block.shownPayload)
                return
            block.formerPayload = block.shownPayload
            block.shownPayload = payload
            renewal.restart()
        }
    }
    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        width: 232
        height: 232

        component Form: Item {
            property bool isShown
            anchors.fill: parent
            visible: opacity > 0
            opacity: isShown ? 1 : 0
            Behavior on opacity { NumberAnimation { duration: Motion.ms(220) } }
        }
        Form {
            isShown: block.hasCode

            Rectangle {
                anchors.fill: parent
                radius: 20
                color: "white"
                opacity: block.isScanned ? 0.2 : 1
                Behavior on opacity { NumberAnimation { duration: Motion.ms(220) } }

                component Code: QrCode {
                    anchors { fill: parent; margins: 14 }
                    color: Theme.onAccentColor
                }
                Code {
                    text: block.formerPayload
                    opacity: 1 - code.opacity
                }
                Code {
                    id: code
                    objectName: "qrCode"
                    text: block.shownPayload
                    NumberAnimation on opacity {
                        id: renewal
                        from: 0
                        to: 1
                        duration: Motion.ms(220)
                    }
                }
                Rectangle {
                    anchors.centerIn: parent
                    width: 52
                    height: 52
                    radius: 26
                    color: "white"
                    Rectangle {
                        anchors.centerIn: parent
                        width: 42
                        height: 42
                        radius: 21
                        color: Theme.accentColor
                        Text {
                            anchors.centerIn: parent
                            text: "K"
                            color: "white"
                            font { pixelSize: 22; weight: 700 }
                        }
                    }
                }
            }
        }
        Form {
            isShown: block.isScanned
            Rectangle {
                anchors.centerIn: parent
                width: 96
                height: 96
                radius: 48
                color: Theme.accentColor
                Icon {
                    anchors.centerIn: parent
                    name: "smartphone"
                    size: 44
                    color: "white"
                }
            }
        }
        Form {
            isShown: !block.hasCode
            Rectangle {
                anchors.fill: parent
                radius: 20
                color: Theme.inputFillColor
            }
            HoneycombLoader {
                anchors.centerIn: parent
                visible: login.status !== QrLogin.Offline
                size: 32
                strokeWidth: 2
            }
            Pressable {
                objectName: "renewQrCode"
                anchors.fill: parent
                radius: 20
                visible: login.status === QrLogin.Offline
                Accessible.role: Accessible.Button
                Accessible.name: Texts.qrOffline
                onClicked: login.renew()

                Column {
                    anchors.centerIn: parent
                    spacing: 10
                    Icon {
                        anchors.horizontalCenter: parent.horizontalCenter
                        name: "refresh"
                        size: 36
                        color: Theme.textSecondaryColor
                    }
                    Label {
                        text: Texts.qrOffline
                        color: Theme.textSecondaryColor
                        horizontalAlignment: Text.AlignHCenter
                        font.pixelSize: 13
                        lineHeight: 1.2
                    }
                }
            }
        }
    }
    Item {
        width: parent.width
        height: Math.max(invitation.height, confirmation.height)

        component Words: Column {
            property bool isShown
            property alias title: head.text
            property alias text: line.text
            width: parent.width
            spacing: 6
            opacity: isShown ? 1 : 0
            Behavior on opacity { NumberAnimation { duration: Motion.ms(200) } }
            Label {
                id: head
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                wrapMode: Text.Wrap
                font { pixelSize: 16; weight: 600 }
            }
            Label {
                id: line
                width: parent.width
                color: Theme.textSecondaryColor
                horizontalAlignment: Text.AlignHCenter
                wrapMode: Text.Wrap
                font.pixelSize: 13
                lineHeight: 1.25
            }
        }
        Words {
            id: invitation
            isShown: !block.isScanned
            title: Texts.qrTitle
            text: Texts.qrText
        }
        Words {
            id: confirmation
            objectName: "qrConfirmation"
            isShown: block.isScanned
            title: Texts.qrConfirm
            text: login.scannerName !== "" ? Texts.qrConfirmBy.arg(login.scannerName) : Texts.qrConfirmText
        }
    }
}
