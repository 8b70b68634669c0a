import QtQuick
import Kolta.Ui
import Kolta.Screens

// What to find in an open chat, how often it is there, and the ways from one to the next.
FocusScope {
    id: bar

    required property ChatSearch search
    readonly property bool hasHits: search.count > 0

    implicitHeight: 46
    Keys.onEscapePressed: search.close()
    Keys.onUpPressed: search.previous()
    Keys.onDownPressed: search.next()

    Connections {
        target: bar.search
        function onFocusWanted() {
            field.forceActiveFocus()
            field.input.selectAll()
        }
    }
    PointerShield { anchors.fill: parent }

    component RoundButton: ProfileRoundIconButton {
        implicitWidth: 40
        implicitHeight: 40
    }
    ProfileRoundIconButton {
        id: closeButton
        objectName: "closeSearchButton"
        width: 46
        height: 46
        icon: "close"
        label: Texts.closeSearch
        onClicked: bar.search.close()
    }
    RoundedBox {
        anchors { left: closeButton.right; leftMargin: 8; right: buttons.left; rightMargin: 8 }
        height: 46
        radius: 23
        color: Theme.cardColor
        borderColor: Theme.dividerColor
        borderWidth: 0.5

        TextField {
            id: field
            objectName: "chatSearchField"
            anchors { fill: parent; leftMargin: 2 }
            focus: true
            icon: "search"
            hint: Texts.searchInChat
            font.pixelSize: 15
            hintSize: 15
            color: "transparent"
            hasOutline: false
            text: bar.search.text
            onTextChanged: bar.search.text = text
            onAccepted: bar.search.submit()

            IconButton {
                objectName: "clearSearchButton"
                width: 26
                height: 26
                anchors.verticalCenter: parent.verticalCenter
                visible: bar.search.hasQuery
                icon: "close"
                iconSize: 18
                color: Theme.textSecondaryColor
                label: Texts.clearSearch
                onClicked: {
                    bar.search.text = ""
                    field.forceActiveFocus()
                }
            }
            Label {
                objectName: "searchCount"
                anchors.verticalCenter: parent.verticalCenter
                visible: bar.search.hasQuery && (bar.hasHits || !bar.search.isLooking)
                text: bar.hasHits ? Texts.searchPosition.arg(bar.search.index + 1).arg(bar.search.count)
                                  : bar.search.isUnfinished ? Texts.notFoundYet : Texts.notFound
                color: bar.hasHits || bar.search.isUnfinished ? Theme.textSecondaryColor : Theme.missedColor
                font { pixelSize: 12; weight: 500 }
            }
            HoneycombLoader {
                anchors.verticalCenter: parent.verticalCenter
                visible: bar.search.hasQuery && !bar.hasHits && bar.search.isLooking
                size: 16
                strokeWidth: 1.5
                colors: [Theme.textSecondaryColor, Theme.textSecondaryColor]
            }
            Item {
                width: 6
                height: 1
            }
        }
    }
    Row {
        id: buttons
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        spacing: 6

        RoundButton {
            objectName: "newerHitButton"
            visible: bar.hasHits
            icon: "keyboard_arrow_up"
            label: Texts.newerHit
            onClicked: bar.search.previous()
        }
        RoundButton {
            objectName: "olderHitButton"
            visible: bar.hasHits
            icon: "keyboard_arrow_down"
            label: Texts.olderHit
            onClicked: bar.search.next()
        }
        RoundButton {
            objectName: "searchButton"
            width: 46
            height: 46
            visible: !bar.hasHits
            icon: "search"
            iconSize: 22
            color: Theme.accentColor
            label: Texts.findInChat
            onClicked: bar.search.submit()
        }
    }
}
