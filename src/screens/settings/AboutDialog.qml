import QtQuick
import Kolta.Ui
import Kolta.Screens

// What the program is, and who made it.
Dialog {
    id: dialog

    component Line: Label {
        width: parent.width
        color: Theme.textSecondaryColor
        font.pixelSize: 11
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
    }

    objectName: "aboutDialog"
    maximumWidth: 380
    onAccepted: close()

    AboutProgram {
        id: about
        onToolsWanted: Navigator.showPopup("DiagnosticsSheet")
    }
    Column {
        width: parent.width

        Line {
            text: Texts.aboutProduct
            color: Theme.foregroundColor
            font { pixelSize: 22; weight: 700 }
        }
        TextButton {
            objectName: "aboutVersion"
            anchors.horizontalCenter: parent.horizontalCenter
            hasVeil: false                  // nothing gives it away
            text: Texts.aboutVersion.arg(about.version)
            textColor: Theme.textSecondaryColor
            font.weight: 400
            onClicked: about.tapVersion()
        }
    }
    Line {
        text: Texts.appTagline
        color: Theme.foregroundColor
        font.pixelSize: 15
        lineHeight: 1.2
    }
    Column {
        width: parent.width

        MakerCredit {}
        TextButton {
            objectName: "supportAddress"
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(implicitWidth, parent.width)
            text: about.supportEmail
            textColor: Theme.accentTextColor
            font { pixelSize: 12; weight: 400; underline: true }
            Accessible.role: Accessible.Link
            onClicked: WebPages.open("mailto:" + about.supportEmail)
        }
    }
    Column {
        width: parent.width
        spacing: 4

        Line { text: Texts.aboutEmoji }
        Line { text: about.rightsNotice }
    }
    TextButton {
        objectName: "confirmButton"
        anchors.horizontalCenter: parent.horizontalCenter
        text: Texts.aboutOk
        textColor: Theme.accentTextColor
        onClicked: dialog.close()
    }
}
