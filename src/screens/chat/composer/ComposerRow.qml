import QtQuick
import Kolta.Ui
import Kolta.Screens

// The row at the bottom of an open chat in which the user writes.
Item {
    id: row

    required property Composer composer
    required property Pasting pasting
    property alias leading: leadingRow.data         // before the box
    property alias suffix: input.suffix             // inside it, after the text
    property Component idleButton: null             // in place of the send button while nothing is written
    property bool isGliding: false                  // new messages glide into the list: the banner moves along
    property bool isCovered: false                  // something takes its place; the button that opened it is still held
    property alias textScale: input.textScale
    readonly property real settledHeight: (banner.isShown ? 44 : 0) + (page.isShown ? 44 : 0) + (plate.visible ? plate.height : input.wanted) + 14

    implicitHeight: box.height + 14
    opacity: isCovered ? 0 : 1

    PointerShield {
        anchors.fill: parent
        onPressed: if (input.enabled) input.enter()
    }
    FlingHandler {                                  // a swipe down leaves the text
        acceptedDevices: PointerDevice.TouchScreen
        xAxis.enabled: false
        onActiveChanged: if (!active && speed.y > 100) input.leave()
    }
    Row {
        id: leadingRow
        anchors { left: parent.left; leftMargin: 14; bottom: box.bottom; bottomMargin: 1 }
        rightPadding: children.length > 0 ? 8 : 0
        enabled: !row.isCovered
        spacing: 8
    }
    RoundedBox {
        id: box
        anchors { left: leadingRow.right; right: sendPlace.left; bottom: parent.bottom; bottomMargin: 10 }
        height: banner.height + page.height + (plate.visible ? plate.height : input.height)
        enabled: !row.isCovered
        radius: 23
        color: Theme.cardColor
        borderColor: Theme.dividerColor
        borderWidth: 0.5

        component Strip: Item {
            property bool isShown
            width: box.width
            height: isShown ? 44 : 0
            clip: true
            Behavior on height {
                NumberAnimation {
                    duration: Motion.ms(row.isGliding ? 300 : 220)
                    easing.type: row.isGliding ? Easing.BezierSpline : Easing.OutQuint
                    easing.bezierCurve: [0.1992, 0.0106, 0.2792, 0.9103, 1, 1]
                }
            }
        }
        Strip {
            id: banner
            isShown: row.composer.banner.isShown
            ComposerBannerRow {
                width: parent.width
                visible: banner.isShown
                banner: row.composer.banner
                onClosed: row.composer.closeBanner()
            }
        }
        Strip {
            id: page
            anchors.top: banner.bottom
            isShown: row.composer.link.plate.isShown
            ComposerPageRow {
                width: parent.width
                visible: page.isShown
                plate: row.composer.link.plate
                onClosed: row.composer.link.dismiss()
            }
        }
        ComposerInput {
            id: input
            anchors { left: parent.left; right: parent.right; top: page.bottom }
            height: implicitHeight
            visible: !plate.visible
            enabled: !row.composer.limiter.isBlocked        // nobody types into what can't be seen
            composer: row.composer
            pasting: row.pasting
        }
        BlockedPlate {
            id: plate
            objectName: "blockedPlate"
            anchors { left: parent.left; right: parent.right; top: page.bottom }
            visible: row.composer.limiter.isBlocked
            secondsLeft: row.composer.limiter.secondsLeft
            onClicked: limitDialog.open()
        }
    }
    Item {
        id: sendPlace

        readonly property bool isWriting: row.composer.canSend || row.composer.isHeld
        property real shown: isWriting ? 1 : 0      // the send button; else the idle one
        readonly property bool isEmpty: ChatSettingsProvider.sendOnEnter || !isWriting && row.idleButton === null

        anchors { right: parent.right; rightMargin: 14; bottom: box.bottom; bottomMargin: 2 }
        width: isEmpty ? 0 : 54
        height: 46
        visible: !ChatSettingsProvider.sendOnEnter
        Behavior on width {
            enabled: row.composer.text.length <= 48 && !row.composer.text.includes("\n")
            NumberAnimation { duration: Motion.ms(220); easing.type: Easing.OutQuint }
        }
        Behavior on shown {
            NumberAnimation { duration: Motion.ms(220); easing.type: sendPlace.isWriting ? Easing.OutQuint : Easing.InCubic }
        }

        Loader {
            anchors.right: parent.right
            sourceComponent: row.idleButton
            active: row.idleButton !== null && !ChatSettingsProvider.sendOnEnter
            visible: opacity > 0
            opacity: 1 - sendPlace.shown
            scale: 1 - 0.4 * sendPlace.shown
            transform: Translate { x: 25 * sendPlace.shown }
        }
        ComposerButton {
            objectName: "sendButton"
            anchors.right: parent.right
            icon: "arrow_upward"
            label: Texts.send
            isPrimary: true
            visible: opacity > 0
            opacity: sendPlace.shown
            scale: 0.6 + 0.4 * sendPlace.shown
            transform: Translate { x: 25 * (1 - sendPlace.shown) }
            onTapped: row.composer.send()
        }
    }
    SendLimitDialog {
        id: limitDialog
    }
    Connections {
        target: row.composer
        function onRefused() { limitDialog.open() }
    }
}
