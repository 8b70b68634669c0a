import QtQuick
import Kolta.Ui
import Kolta.Screens

// Below a channel, where nobody but the channel writes: to get its posts, and to hear of them.
Rectangle {
    id: bar

    property alias record: channel.record

    implicitHeight: 56
    color: Theme.scaffoldBackgroundColor

    ChannelMembership {
        id: channel
    }
    PointerShield { anchors.fill: parent }
    Pressable {
        id: button
        objectName: "channelButton"
        anchors { fill: parent; leftMargin: 14; rightMargin: 14; topMargin: 6; bottomMargin: 6 }
        radius: height / 2
        Accessible.role: Accessible.Button
        Accessible.name: label.text
        onClicked: channel.isSubscribed ? channel.toggleMute() : channel.subscribe()

        Rectangle {
            z: -1
            anchors.fill: parent
            radius: button.radius
            color: channel.isSubscribed ? Theme.cardColor : Theme.channelColor
        }
        Row {
            anchors.centerIn: parent
            spacing: 8

            Icon {
                anchors.verticalCenter: parent.verticalCenter
                visible: channel.isSubscribed
                name: channel.isMuted ? "notifications" : "notifications_off"
                size: 20
            }
            Label {
                id: label
                anchors.verticalCenter: parent.verticalCenter
                text: !channel.isSubscribed ? Texts.subscribe : channel.isMuted ? Texts.unmuteChannel : Texts.muteChannel
                color: channel.isSubscribed ? Theme.foregroundColor : "white"
                font { pixelSize: 15; weight: 600 }
            }
        }
    }
}
