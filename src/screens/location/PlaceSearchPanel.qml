import QtQuick
import Kolta.Ui
import Kolta.Screens

// The field in which a destination is looked for, and what was found.
Column {
    id: panel

    required property PlaceSearch search
    property real room                      // below the field
    signal picked(int index)
    signal closed()

    spacing: 8
    Component.onCompleted: field.forceActiveFocus()

    MapPlate {
        width: parent.width
        height: 48

        TextField {
            id: field
            objectName: "placeField"
            anchors.fill: parent
            icon: "flag"
            hint: Texts.placeSearchHint
            color: "transparent"
            hasOutline: false
            text: panel.search.text
            onTextEdited: panel.search.text = text
            onAccepted: panel.picked(0)
            Keys.onDownPressed: if (hits.count > 0) hits.enter(0)

            HoneycombLoader {
                anchors.verticalCenter: parent.verticalCenter
                visible: panel.search.isSearching
                size: 18
                strokeWidth: 2
            }
            IconButton {
                objectName: "closePlaceSearch"
                icon: "close"
                iconSize: 20
                color: Theme.textSecondaryColor
                label: Texts.placeCancel
                onClicked: panel.closed()
            }
        }
    }
    MapPlate {
        width: parent.width
        height: Math.min(hits.count * 52 + 8, 280, panel.room)
        visible: hits.count > 0

        ListView {
            id: hits

            function enter(index) {         // and not past the last one, to the map's buttons
                currentIndex = Math.min(index, count - 1)
                currentItem.forceActiveFocus(Qt.TabFocusReason)
            }

            anchors { fill: parent; margins: 4 }
            clip: true
            boundsBehavior: Flickable.StopAtBounds
            keyNavigationEnabled: false
            highlightFollowsCurrentItem: false
            model: panel.search.hits
            delegate: Pressable {
                id: hit

                required property var modelData
                required property int index

                objectName: "placeHit" + index
                width: hits.width
                height: 52
                radius: 12
                hasFocusRing: false
                Accessible.role: Accessible.Button
                Accessible.name: modelData.title
                onClicked: panel.picked(index)
                onActiveFocusChanged: if (activeFocus) hits.positionViewAtIndex(index, ListView.Contain)
                Keys.onDownPressed: hits.enter(index + 1)
                Keys.onUpPressed: index > 0 ? hits.enter(index - 1) : field.forceActiveFocus(Qt.BacktabFocusReason)

                Icon {
                    x: 8
                    anchors.verticalCenter: parent.verticalCenter
                    name: "place"
                    size: 22
                    color: Theme.textSecondaryColor
                }
                Column {
                    anchors { left: parent.left; leftMargin: 40; right: parent.right; rightMargin: 12; verticalCenter: parent.verticalCenter }
                    spacing: 2

                    Label {
                        width: parent.width
                        text: hit.modelData.title
                        font { pixelSize: 15; weight: 500 }
                    }
                    Label {
                        width: parent.width
                        visible: text !== ""
                        text: hit.modelData.subtitle
                        color: Theme.textSecondaryColor
                        font.pixelSize: 12
                    }
                }
            }
        }
    }
}
