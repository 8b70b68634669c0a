import QtQuick
import QtMultimedia
import Kolta.Ui
import Kolta.Screens

// The user's own camera, small and as in a mirror. Dragged, or moved by the arrow keys, it settles in a corner of its parent.
Item {
    id: preview

    property real safeTop: 0
    property bool isRaised: false           // clear of the name and of the buttons
    property real keptFree: 0               // so wide in the parent's middle; in a narrow window the preview shrinks for it
    readonly property real headerHeight: parent.width < 760 ? 80 : 64       // there the hints reach under it
    property bool isRight: true
    property bool isBottom: false
    property point drag: Qt.point(0, 0)

    objectName: "ownPreview"
    x: (isRight ? parent.width - 14 - width : 14) + drag.x
    y: (isBottom ? parent.height - 14 - (isRaised ? 150 : 0) - height : safeTop + 14 + (isRaised ? headerHeight : 0)) + drag.y
    width: keptFree > 0 ? Math.min(184, Math.floor((parent.width - keptFree) / 2) - 14) : 184
    height: Math.round(width * 116 / 184)
    activeFocusOnTab: true
    Accessible.name: Texts.camera
    Keys.onLeftPressed: isRight = false
    Keys.onRightPressed: isRight = true
    Keys.onUpPressed: isBottom = false
    Keys.onDownPressed: isBottom = true

    component Glide: NumberAnimation {
        duration: Motion.ms(260)
        easing.type: Easing.OutCubic
    }
    Behavior on x { enabled: !grip.isDragging; Glide {} }
    Behavior on y { enabled: !grip.isDragging; Glide {} }

    RoundedBox {
        anchors.fill: parent
        radius: 18
        color: Theme.nightColor
        shadowColor: Qt.alpha("black", 0.4)
        shadowBlur: 18
        shadowOffset: 6
    }
    Loader {
        anchors.fill: parent
        active: preview.visible
        sourceComponent: RoundedClip {
            radius: 18

            VideoOutput {
                anchors.fill: parent
                fillMode: VideoOutput.PreserveAspectCrop
                transform: Scale { origin.x: preview.width / 2; xScale: -1 }
                Component.onCompleted: CurrentCall.showOwnIn(videoSink)
            }
        }
    }
    RoundedBox {
        anchors.fill: parent
        radius: 18
        borderWidth: 1
        borderColor: Qt.alpha("white", 0.22)
    }
    FocusRing { radius: 18 + reach }
    MouseArea {
        id: grip

        property bool isDragging: false
        property point start

        function release() {
            isDragging = false
            preview.drag = Qt.point(0, 0)
        }

        anchors.fill: parent
        cursorShape: pressed ? Qt.ClosedHandCursor : Qt.OpenHandCursor
        onPressed: mouse => start = mapToItem(null, mouse.x, mouse.y)
        onPositionChanged: mouse => {
            const place = mapToItem(null, mouse.x, mouse.y)
            isDragging = true
            preview.drag = Qt.point(place.x - start.x, place.y - start.y)
        }
        onReleased: {
            const isRight = preview.x + width / 2 > preview.parent.width / 2
            const isBottom = preview.y + height / 2 > preview.parent.height / 2
            release()
            preview.isRight = isRight
            preview.isBottom = isBottom
        }
        onCanceled: release()
    }
}
