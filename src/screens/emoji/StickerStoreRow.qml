import QtQuick
import Kolta.Ui
import Kolta.Screens

// A pack of the store, and what can be done with it.
FocusScope {
    id: row

    property storeEntry entry
    property real percent: 0                // of the pack that is being added
    readonly property bool isComing: entry.isBeingAdded && percent > 0
    signal added()
    signal removed()

    height: 52

    component Action: Button {
        implicitWidth: contentWidth + 24
        implicitHeight: 30
        radius: 8
        color: Qt.alpha(textColor, 0.12)
        font.pixelSize: 12
    }
    Rectangle {
        x: 16
        y: 4
        width: 44
        height: 44
        radius: 8
        color: Theme.hoverColor
        visible: picture.status !== Image.Ready

        Icon {
            anchors.centerIn: parent
            name: row.entry.icon
            size: 22
            color: Theme.textSecondaryColor
        }
    }
    CachedImage {
        id: picture
        x: 16
        y: 4
        width: 44
        height: 44
        url: row.entry.pictureUrl
        roundness: 4 / 11
        sourceSize: Qt.size(44, 44)
    }
    Column {
        anchors { left: picture.right; leftMargin: 12; right: actions.left; rightMargin: 12; verticalCenter: parent.verticalCenter }
        spacing: 2

        RichText {
            width: parent.width
            text: row.entry.title
            font { pixelSize: 14; weight: 500 }
            maximumLineCount: 1
            Accessible.role: Accessible.StaticText
            Accessible.name: text
        }
        Label {
            objectName: "packNews"
            width: parent.width
            visible: text !== ""
            text: row.isComing ? Texts.packLoading.arg(Math.floor(row.percent)) : row.entry.count > 0 ? Texts.stickersInPack.arg(row.entry.count) : ""
            color: row.entry.isBeingAdded ? Theme.accentTextColor : Theme.textSecondaryColor
            font.pixelSize: 12
        }
    }
    Row {
        id: actions
        anchors { right: parent.right; rightMargin: 16; verticalCenter: parent.verticalCenter }

        Action {
            objectName: "removePackButton"
            visible: row.entry.isInstalled
            text: Texts.removePack
            textColor: Theme.dangerColor
            onClicked: row.removed()
        }
        Action {
            objectName: "addPackButton"
            visible: !row.entry.isInstalled && !row.entry.isBeingAdded
            text: Texts.addPack
            textColor: Theme.accentTextColor
            onClicked: row.added()
        }
        Loader {
            visible: active
            active: !row.entry.isInstalled && row.entry.isBeingAdded
            sourceComponent: Column {
                width: 60
                spacing: 4

                ProgressLine {
                    width: parent.width
                    progress: row.isComing ? row.percent / 100 : null
                }
                Label {
                    anchors.horizontalCenter: parent.horizontalCenter
                    visible: row.isComing
                    text: Math.floor(row.percent) + "%"
                    color: Theme.textSecondaryColor
                    font.pixelSize: 10
                }
            }
        }
    }
}
