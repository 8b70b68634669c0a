import QtQuick
import Kolta.Ui
import Kolta.Screens

// The caption below media that fill the window, with the button that sends them.
FocusScope {
    id: composer

    required property SendPreview preview

    implicitHeight: box.height

    RoundedBox {
        id: box
        anchors { left: parent.left; right: sendButton.left; rightMargin: 8 }
        height: Math.max(46, input.implicitHeight)
        radius: 23
        color: Theme.cardColor

        CaptionInput {
            id: input
            anchors.fill: parent
            focus: true
            preview: composer.preview
            horizontalPadding: 16
            verticalPadding: 13
        }
    }
    ComposerButton {
        id: sendButton
        objectName: "sendPreviewButton"
        anchors { right: parent.right; bottom: box.bottom }
        icon: "send"
        label: Texts.send
        isPrimary: true
        onTapped: composer.preview.send()
    }
}
