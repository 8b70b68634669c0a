import QtQuick
import Kolta.Ui
import Kolta.Screens

// A shared place on its map.
Page {
    id: page

    property alias location: map.location
    readonly property real plateWidth: Math.min(width - 24, 560)
    readonly property real zoom: Math.max(ground.width / map.mapPixels.width, ground.height / map.mapPixels.height)
    property bool isLeaving: false

    objectName: "locationMap"
    Keys.onEscapePressed: event => {
        event.accepted = true
        if (map.isPicking)
            map.stopPicking()
        else
            Navigator.pop()
    }

    LocationMap {
        id: map
        onDurationWanted: durations.open()
        onDestinationMenuWanted: destinationMenu.open()
        onDestinationWanted: (title, radiusM) => destination.ask(title, radiusM)
        onHidden: {
            if (!page.isLeaving) {
                Navigator.uncovering()
                Navigator.closeAll()
            }
            page.isLeaving = true
        }
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
    }
    MouseArea {
        id: ground

        property point grip
        property point shift                // of the picture, until the one for its new middle is there
        property bool isDragged: false

        objectName: "mapGround"
        anchors { left: parent.left; right: parent.right; top: titleBar.bottom; bottom: parent.bottom }
        clip: true
        cursorShape: !map.isPicking ? Qt.ArrowCursor : map.isAdjusting ? Qt.OpenHandCursor : Qt.CrossCursor
        onPressed: mouse => {
            grip = Qt.point(mouse.x, mouse.y)
            isDragged = false
        }
        onPositionChanged: mouse => {
            if (!map.isAdjusting || !picture.isUpToDate)
                return
            isDragged = isDragged || Math.hypot(mouse.x - grip.x, mouse.y - grip.y) >= Qt.styleHints.startDragDistance
            if (isDragged)
                shift = Qt.point(mouse.x - grip.x, mouse.y - grip.y)
        }
        onReleased: mouse => {
            if (!map.isPicking || !picture.isUpToDate || picture.hasFailed) {
                if (picture.isUpToDate)
                    shift = Qt.point(0, 0)
                return
            }
            if (!isDragged)
                shift = Qt.point(width / 2 - mouse.x, height / 2 - mouse.y)
            map.pickAt(Qt.point(-shift.x / page.zoom, -shift.y / page.zoom))
            if (picture.isUpToDate)
                shift = Qt.point(0, 0)
        }

        MapPicture {
            id: picture
            x: ground.shift.x
            y: ground.shift.y
            width: parent.width
            height: parent.height
            url: map.mapUrl
            pixels: map.mapPixels
            onIsUpToDateChanged: if (isUpToDate) ground.shift = Qt.point(0, 0)
        }
        Icon {
            objectName: "destinationFlag"
            anchors { centerIn: parent; verticalCenterOffset: -22; horizontalCenterOffset: 11 }        // its pole stands at its left
            visible: map.isAdjusting
            name: "flag"
            size: 44
            color: Theme.dangerColor
        }
    }
    MapButton {
        id: closeButton
        objectName: "closeMap"
        anchors { left: parent.left; top: titleBar.bottom; margins: 12 }
        icon: "close"
        label: Texts.placeClose
        onClicked: Navigator.pop()
    }
    MapPlate {
        anchors { horizontalCenter: parent.horizontalCenter; verticalCenter: closeButton.verticalCenter }
        width: title.width + 40
        height: 44
        radius: 22

        Label {
            id: title
            anchors.centerIn: parent
            text: Texts.placeTitle
            font { pixelSize: 17; weight: 600 }
        }
    }
    MapPlate {
        anchors { horizontalCenter: parent.horizontalCenter; top: closeButton.bottom; topMargin: 8 }
        width: Math.min(banner.implicitWidth + 32, page.plateWidth)
        height: 48
        visible: map.isAdjusting

        Label {
            id: banner
            objectName: "adjustBanner"
            anchors.centerIn: parent
            width: parent.width - 32
            text: map.banner
            font.pixelSize: 14
        }
    }
    Column {
        anchors { right: card.right; bottom: card.top; bottomMargin: 12 }
        spacing: 8

        MapButton {
            objectName: "centreMap"
            icon: "center_focus_strong"
            label: Texts.placeCentre
            onClicked: map.centre()
        }
        MapButton {
            objectName: "goToMe"
            icon: "my_location"
            label: Texts.placeMyPosition
            onClicked: map.goToMe()
        }
    }
    MapPlate {
        id: card
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 12 }
        width: page.plateWidth
        height: 61 * rows.count - 1

        Repeater {
            id: rows
            model: map.rows.length          // rows stay while their texts age, and keep the keyboard

            MapRowView {
                id: view

                required property int index

                y: 61 * index
                width: card.width
                onClicked: map.choose(row.name)

                Binding on row {
                    when: view.index < map.rows.length
                    value: map.rows[view.index]
                    restoreMode: Binding.RestoreNone
                }
                Divider {
                    x: 64
                    y: -1
                    width: parent.width - x
                    visible: view.index > 0
                }
            }
        }
    }
    Loader {
        id: searchPanel
        anchors { horizontalCenter: parent.horizontalCenter; top: closeButton.bottom; topMargin: 8 }
        width: page.plateWidth
        active: map.isPicking && !map.isAdjusting
        onActiveChanged: if (!active) page.forceActiveFocus()
        sourceComponent: PlaceSearchPanel {
            search: map.search
            room: page.height - searchPanel.y - 56 - 12
            onPicked: index => map.pickHit(index)
            onClosed: map.stopPicking()
        }
    }
    LiveDurationSheet {
        id: durations
        onChosen: seconds => map.extend(seconds)
    }
    Sheet {
        id: destinationMenu
        padding: 8
        Keys.onUpPressed: KeyboardFocus.step(false)
        Keys.onDownPressed: KeyboardFocus.step(true)

        MenuItem {
            objectName: "changeDestination"
            icon: "edit"
            text: Texts.placeChange
            onClicked: map.startPicking()
        }
        MenuItem {
            objectName: "removeDestination"
            icon: "delete_outline"
            text: Texts.placeRemove
            isDanger: true
            onClicked: map.removeDestination()
        }
    }
    DestinationDialog {
        id: destination
        radii: map.radii
        onChosen: (name, radiusM) => map.saveDestination(name, radiusM)
    }
}
