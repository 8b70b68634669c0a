import QtQuick
import Kolta.Ui
import Kolta.Screens

// The frame of every preview of what is about to be sent: a title, the content with the height that is left, a caption,
// and the button that sends.
Popup {
    id: dialog

    required property SendPreview preview
    property string title
    property string subtitle
    property bool hasCaption: true
    property real maximumWidth: 400
    default property alias content: body.data

    dimColor: Qt.alpha("black", Theme.dark ? 0.54 : 0.38)
    onClosed: preview.cancel()              // unless it has its answer
    Component.onDestruction: preview.release()
    Keys.onReturnPressed: event => { if (!event.isAutoRepeat) preview.send() }
    Keys.onEnterPressed: event => { if (!event.isAutoRepeat) preview.send() }

    Connections {
        target: dialog.preview
        function onOver() { dialog.close() }
    }
    RoundedBox {
        id: panel

        readonly property real padding: 20
        readonly property real wanted: head.height + 16 + body.implicitHeight + (caption.visible ? 12 + caption.height : 0)
                                       + 16 + sendButton.height + 2 * padding

        anchors.centerIn: parent
        width: Math.min(dialog.maximumWidth, dialog.width - 48)
        height: Math.min(wanted, dialog.height - 48)
        opacity: dialog.shown
        scale: 0.94 + 0.06 * dialog.shown
        radius: 20
        color: Theme.surfaceColor
        shadowColor: Qt.alpha("black", Theme.dark ? 0.5 : 0.2)
        shadowOffset: 10
        shadowBlur: 40

        PointerShield {
            anchors.fill: parent
        }
        Item {
            id: head
            anchors { left: parent.left; right: parent.right; top: parent.top; margins: panel.padding }
            height: closeButton.height

            Column {
                anchors { left: parent.left; right: closeButton.left; rightMargin: 12; verticalCenter: parent.verticalCenter }
                spacing: 2
                Label {
                    objectName: "previewTitle"
                    width: parent.width
                    text: dialog.title
                    font { pixelSize: 20; weight: 700 }
                    fontSizeMode: Text.HorizontalFit        // in a narrow window
                    minimumPixelSize: 15
                }
                Label {
                    objectName: "previewSubtitle"
                    width: parent.width
                    visible: text !== ""
                    text: dialog.subtitle
                    color: Theme.textSecondaryColor
                    font.pixelSize: 13
                }
            }
            ProfileRoundIconButton {
                id: closeButton
                objectName: "closePreviewButton"
                anchors.right: parent.right
                icon: "close"
                label: Texts.cancel
                onClicked: dialog.close()
            }
        }
        Item {
            id: body
            anchors { left: head.left; right: head.right; top: head.bottom; topMargin: 16 }
            implicitHeight: children.length > 0 ? children[0].implicitHeight : 0
            height: implicitHeight - Math.max(0, panel.wanted - panel.height)
        }
        SendCaptionField {
            id: caption
            anchors { left: head.left; right: head.right; bottom: sendButton.top; bottomMargin: 16 }
            visible: dialog.hasCaption
            focus: dialog.hasCaption
            preview: dialog.preview
        }
        SendActionButton {
            id: sendButton
            objectName: "sendPreviewButton"
            anchors { left: head.left; right: head.right; bottom: parent.bottom; bottomMargin: panel.padding }
            text: Texts.send
            onClicked: dialog.preview.send()
        }
    }
}
