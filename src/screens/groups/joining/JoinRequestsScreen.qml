import QtQuick
import Kolta.Ui
import Kolta.Screens

// Who waits to be let into a private group. Pulled down, the list is asked for again.
GroupPage {
    id: screen

    property alias groupId: requests.groupId
    property string groupName
    readonly property real pullToReload: 48

    objectName: "joinRequestsScreen"
    Component.onCompleted: requests.load()

    component Decision: IconButton {
        id: decision

        property color plateColor

        radius: 12
        iconSize: 22

        Rectangle {
            z: -1
            anchors.fill: parent
            radius: decision.radius
            color: decision.plateColor
        }
    }
    JoinRequests {
        id: requests
    }
    AppBar {
        id: bar
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(parent.width, screen.maximumWidth)
        title: Texts.joinRequestsOf.arg(screen.groupName)

        IconButton {
            objectName: "reloadRequests"
            icon: "refresh"
            color: Theme.textSecondaryColor
            label: Texts.joinRequestsReload
            onClicked: requests.load()
        }
    }
    RowList {
        id: list
        objectName: "requestList"
        anchors { left: bar.left; right: bar.right; top: bar.bottom; bottom: parent.bottom }
        visible: !requests.isLoading && requests.error === ""
        model: requests.waiting
        emptyText: Texts.joinRequestsNone
        currentIndex: -1
        flickableDirection: Flickable.VerticalFlick
        boundsBehavior: Flickable.DragOverBounds
        onDragEnded: if (verticalOvershoot < -screen.pullToReload) requests.load()
        delegate: PersonRow {
            id: row

            required property int index
            required property joinRequest record

            function reveal(isFocused) {
                if (isFocused)
                    list.positionViewAtIndex(index, ListView.Contain)
            }

            objectName: "request" + record.requestId
            width: list.width
            isPressable: false
            name: record.name
            subtitle: record.details
            avatarSize: 48
            avatarUrl: record.avatarUrl

            Decision {
                objectName: "approve" + row.record.requestId
                icon: "check"
                color: Theme.onAccentColor
                plateColor: Theme.accentColor
                label: Texts.joinRequestApprove
                onActiveFocusChanged: row.reveal(activeFocus)
                onClicked: requests.decide(row.record.requestId, true)
            }
            Decision {
                objectName: "reject" + row.record.requestId
                icon: "close"
                color: Theme.dangerRowColor
                plateColor: Qt.alpha(Theme.dangerRowColor, 0.15)
                label: Texts.joinRequestReject
                onActiveFocusChanged: row.reveal(activeFocus)
                onClicked: requests.decide(row.record.requestId, false)
            }
        }
    }
    HoneycombLoader {                       // how far the list is pulled
        anchors { top: list.top; topMargin: 8; horizontalCenter: parent.horizontalCenter }
        visible: list.dragging && progress > 0
        opacity: progress
        progress: Math.min(1, Math.max(0, -list.verticalOvershoot / screen.pullToReload))
        strokeWidth: 2
        colors: [Theme.accentColor, Theme.accentColor]
    }
    HoneycombLoader {
        objectName: "loadingRequests"
        anchors.centerIn: list
        visible: requests.isLoading
        size: 36
        colors: [Theme.accentColor, Theme.accentColor]
    }
    Column {
        anchors.centerIn: list
        width: list.width - 64
        visible: requests.error !== ""
        spacing: 8

        Label {
            objectName: "requestsError"
            width: parent.width
            text: requests.error
            color: Theme.textSecondaryColor
            font.pixelSize: 14
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            maximumLineCount: 6
        }
        TextButton {
            objectName: "retryRequests"
            anchors.horizontalCenter: parent.horizontalCenter
            text: Texts.tryAgain
            textColor: Theme.accentTextColor
            onClicked: requests.load()
        }
    }
}
