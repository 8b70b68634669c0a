import QtQuick
import Kolta.Ui
import Kolta.Screens

// All channels, to follow or to leave.
PanelDialog {
    id: dialog

    objectName: "channelsBrowserDialog"
    icon: "campaign"
    iconColor: Theme.channelColor
    title: Texts.foundChannels
    maximumHeight: 500
    topSpace: 60
    onOpened: field.forceActiveFocus()

    ChannelBrowser {
        id: channels
        query: field.text
    }
    TextField {
        id: field
        objectName: "channelSearchField"
        anchors { left: parent.left; leftMargin: 16; right: parent.right; rightMargin: 16 }
        height: 42
        icon: "search"
        hint: Texts.searchChannels
    }
    Divider {
        id: line
        anchors { left: parent.left; right: parent.right; top: field.bottom; topMargin: 12 }
    }
    FoundView {
        anchors { top: line.bottom; bottom: footLine.top; left: parent.left; right: parent.right }
        lineIndent: 60
        canOpenChannels: false
        model: channels.rows
        onToggled: channelId => channels.toggleSubscription(channelId)
    }
    HoneycombLoader {
        anchors.centerIn: parent
        visible: channels.isLoading
        size: 24
    }
    Label {
        objectName: "noChannels"
        anchors.centerIn: parent
        visible: !channels.isLoading && channels.isEmpty
        text: Texts.noChannelsFound
        color: Theme.textSecondaryColor
        font.pixelSize: 14
    }
    Divider {
        id: footLine
        anchors { left: parent.left; right: parent.right; bottom: foot.top; bottomMargin: 12 }
    }
    Grid {                                  // the link below the question when there is no room beside it
        id: foot

        readonly property real room: parent.width - 32

        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 14 }
        columns: question.implicitWidth + link.implicitWidth > room ? 1 : 2
        horizontalItemAlignment: Grid.AlignHCenter

        Label {
            id: question
            width: Math.min(implicitWidth, foot.room)
            text: Texts.missingChannel
            color: Theme.textSecondaryColor
            horizontalAlignment: Text.AlignHCenter
            font.pixelSize: 12
            wrapMode: Text.Wrap
        }
        Pressable {
            id: link
            objectName: "channelWishes"
            implicitWidth: zid.implicitWidth
            implicitHeight: zid.implicitHeight
            hasVeil: false
            cursorShape: Qt.PointingHandCursor
            Accessible.role: Accessible.Link
            Accessible.name: zid.text
            onClicked: {
                dialog.close()
                channels.openZid(zid.text)
            }
            Label {
                id: zid
                text: "000000"
                color: Theme.channelColor
                font { pixelSize: 12; weight: 700 }
            }
        }
    }
}
