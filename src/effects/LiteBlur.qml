import QtQuick
import Kolta.Ui

// Blurs what lies behind it, then shows its children. `backdrop` is the item behind: it must not hold this one.
// In lite mode the children stand alone.
Item {
    id: frost

    property Item backdrop
    property real sigma: 20
    default property alias content: front.data

    clip: true

    Loader {
        id: blur

        readonly property bool isWanted: !Theme.lite && frost.backdrop !== null && frost.width > 0
            && Window.window !== null && GraphicsInfo.api !== GraphicsInfo.Software

        function follow() { active = isWanted && Window.window !== null }       // its page may have gone meanwhile

        anchors.fill: parent
        active: false
        source: "BackdropBlur.qml"
        // Not at once: Qt 6.4 crashes when something begins to follow an item's place while that item changes its size.
        onIsWantedChanged: Qt.callLater(follow)
        onLoaded: {
            item.backdrop = Qt.binding(() => frost.backdrop)
            item.sigma = Qt.binding(() => frost.sigma)
        }
    }
    Item {
        id: front
        anchors.fill: parent
    }
}
