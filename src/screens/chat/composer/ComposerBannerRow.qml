import QtQuick
import Kolta.Ui
import Kolta.Screens

// Which message the text answers or changes, and the way out of that.
Item {
    id: row

    property composerBanner banner
    signal closed()

    implicitHeight: 44

    Rectangle {
        id: bar
        anchors { left: parent.left; leftMargin: 14; top: parent.top; topMargin: 8 }
        width: 3
        height: 34
        radius: 2
        color: Theme.accentColor
    }
    QuoteThumbnail {
        id: thumbnail
        anchors { left: bar.right; leftMargin: 9; verticalCenter: bar.verticalCenter }
        visible: preview.thumbnailUrl !== ""
        preview: row.banner.preview
        size: 34
    }
    Column {
        anchors {
            left: thumbnail.visible ? thumbnail.right : bar.right
            leftMargin: thumbnail.visible ? 8 : 9
            right: close.left
            verticalCenter: bar.verticalCenter
        }
        spacing: 1
        Label {
            objectName: "bannerTitle"
            width: parent.width
            text: row.banner.title
            color: Theme.accentColor
            font { pixelSize: 13; weight: 600 }
        }
        RichText {
            width: parent.width
            text: row.banner.preview.label
            color: Theme.textSecondaryColor
            font.pixelSize: 13
            maximumLineCount: 1
        }
    }
    IconButton {
        id: close
        objectName: "closeBannerButton"
        anchors { right: parent.right; rightMargin: 6; verticalCenter: bar.verticalCenter }
        width: 36
        height: 36
        icon: "close"
        iconSize: 20
        color: Theme.textSecondaryColor
        label: Texts.cancel
        onClicked: row.closed()
    }
}
