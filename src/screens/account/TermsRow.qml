import QtQuick
import Kolta.Ui
import Kolta.Screens

// The question whether somebody agrees to the terms, which a link in it opens.
Item {
    id: row

    required property bool accepted
    signal toggled()

    implicitHeight: Math.max(box.height, sentence.implicitHeight)

    CheckBox {
        id: box
        objectName: "termsBox"
        x: -8
        checked: row.accepted
        Accessible.name: Texts.agreeToTerms + Texts.termsOfUse
        onToggled: row.toggled()
    }
    Text {
        id: sentence
        objectName: "termsText"
        x: 32
        width: row.width - x
        anchors.verticalCenter: parent.verticalCenter
        text: Texts.agreeToTerms + "<a href=\"terms\">" + Texts.termsOfUse + "</a>"
        textFormat: Text.StyledText
        color: Theme.foregroundColor
        linkColor: Theme.termsLinkColor
        font.pixelSize: 14
        wrapMode: Text.Wrap

        MouseArea {
            anchors.fill: parent
            hoverEnabled: true
            cursorShape: Qt.PointingHandCursor
            onClicked: mouse => {
                if (sentence.linkAt(mouse.x, mouse.y) !== "")
                    WebPages.openTerms()
                else
                    box.clicked()
            }
        }
    }
}
