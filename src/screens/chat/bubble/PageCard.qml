import QtQuick
import Kolta.Ui
import Kolta.Screens

// A page of the web: its picture, what it is about, and where it lies.
Item {
    id: page

    property linkCard card
    property bool isMine
    property real maximumWidth

    readonly property real pictureHeight: card.isLarge ? Math.round(Math.min(360, width / card.ratio)) : texts.height
    readonly property real iconRoom: card.iconUrl !== "" ? 21 : 0
    readonly property bool hasThumbnail: !card.isLarge && card.pictureUrl !== ""

    implicitWidth: card.isLarge ? maximumWidth
                                : texts.x + 20 + Math.max(title.implicitWidth, description.implicitWidth, site.implicitWidth)
    implicitHeight: texts.y + texts.height

    FirstSight {                            // its author could see from an earlier request when the message came
        id: sight
        anchors.fill: parent
    }
    Rectangle {
        anchors.fill: parent
        radius: 12
        color: page.isMine ? Qt.alpha("black", 0.22) : Theme.dark ? Qt.alpha("white", 0.07) : Qt.alpha("black", 0.05)
    }
    RoundedBox {
        anchors.fill: picture
        visible: page.card.isLarge && picture.status === Image.Loading
        topLeftRadius: 12
        topRightRadius: 12
        color: Qt.alpha(Theme.scaffoldBackgroundColor, 0.4)
    }
    RoundedImage {
        id: picture
        objectName: "pagePicture"
        width: page.card.isLarge ? page.width : 76
        height: page.pictureHeight
        visible: page.card.pictureUrl !== ""
        url: sight.hasCome ? page.card.pictureUrl : ""
        cacheKey: url                       // other hosts have the same paths
        corners: page.card.isLarge ? Qt.vector4d(12, 12, 0, 0) : Qt.vector4d(12, 0, 0, 12)
        // As large as it can get, so that it isn't read again whenever the window changes.
        sourceSize: page.card.isLarge ? Qt.size(400, Math.min(360, Math.ceil(400 / page.card.ratio))) : Qt.size(76, 112)
    }
    Column {
        id: texts
        x: page.hasThumbnail ? 76 : 0
        y: page.card.isLarge ? page.pictureHeight : 0
        width: page.width - x
        padding: 10
        topPadding: 8
        bottomPadding: 9

        Label {
            id: title
            width: parent.width - 20
            visible: text !== ""
            text: page.card.title
            font { pixelSize: 14; weight: 600 }
            lineHeightMode: Text.FixedHeight
            lineHeight: 17.5
            wrapMode: Text.Wrap
            maximumLineCount: 2
        }
        Label {
            id: description
            width: parent.width - 20
            visible: text !== ""
            topPadding: 3
            text: page.card.description
            color: Theme.textSecondaryColor
            font.pixelSize: 13
            lineHeightMode: Text.FixedHeight
            lineHeight: 17
            wrapMode: Text.Wrap
            maximumLineCount: page.card.isLarge ? 4 : 2
        }
        Item {
            id: site
            width: parent.width - 20
            height: 23
            implicitWidth: 19 + siteName.implicitWidth + page.iconRoom
            visible: siteName.text !== ""

            Icon {
                anchors.verticalCenter: siteName.verticalCenter
                name: "link"
                size: 14
                color: Theme.textSecondaryColor
            }
            Label {
                id: siteName
                objectName: "siteName"
                anchors { left: parent.left; leftMargin: 19; right: parent.right; rightMargin: page.iconRoom; bottom: parent.bottom }
                text: page.card.site
                // Whose a host is stands at its end: "bank.example.thief.example" is the thief's.
                elide: page.card.address.toString() !== "" ? Text.ElideLeft : Text.ElideRight
                color: Theme.textSecondaryColor
                font.pixelSize: 13
            }
            CachedImage {
                id: icon
                objectName: "siteIcon"
                anchors { right: parent.right; verticalCenter: siteName.verticalCenter }
                width: 16
                height: 16
                visible: page.card.iconUrl !== ""
                url: sight.hasCome ? page.card.iconUrl : ""
                cacheKey: url
                roundness: 3 / 8
                sourceSize: Qt.size(16, 16)
            }
        }
    }
}
