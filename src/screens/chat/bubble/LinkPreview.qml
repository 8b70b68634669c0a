import QtQuick
import Kolta.Ui
import Kolta.Screens

// The page that the text names. A click opens it.
ContentItem {
    id: preview

    property linkCard content
    property linkCard shown
    property linkCard earlier               // an edit can name another page: one fades into the other
    property bool isReady: false

    function show() {
        if (isReady && content.address.toString() !== shown.address.toString()) {
            earlier = shown
            leaving.active = true
            change.restart()
        }
        shown = content
    }

    implicitWidth: page.implicitWidth
    implicitHeight: page.implicitHeight
    onContentChanged: show()
    Component.onCompleted: {
        show()
        isReady = true
        if (row.isJustEdited)
            change.start()
    }

    PageCard {
        id: page
        width: preview.width
        card: preview.shown
        isMine: preview.row.look.isMine
        maximumWidth: preview.maximumWidth
    }
    Loader {
        id: leaving
        active: false
        sourceComponent: PageCard {
            width: preview.width
            card: preview.earlier
            isMine: page.isMine
            maximumWidth: page.maximumWidth
        }
    }
    ParallelAnimation {
        id: change
        onFinished: leaving.active = false
        NumberAnimation { target: page; property: "opacity"; from: 0; to: 1; duration: Motion.ms(260); easing.type: Easing.OutCubic }
        NumberAnimation { target: leaving; property: "opacity"; from: 1; to: 0; duration: Motion.ms(260); easing.type: Easing.InCubic }
    }
    MouseArea {
        objectName: "linkPreview"
        anchors.fill: parent
        enabled: preview.shown.address.toString() !== ""
        cursorShape: enabled ? Qt.PointingHandCursor : Qt.ArrowCursor
        onClicked: LinkOpener.openPage(preview.shown.address)
    }
}
