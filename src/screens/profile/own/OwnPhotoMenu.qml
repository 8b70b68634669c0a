import QtQuick
import Kolta.Ui
import Kolta.Screens

// A photo of the profile, larger, and what can be done with it.
Dialog {
    id: menu

    required property ownPhoto photo
    signal mainWanted()
    signal removalWanted()

    component Choice: Button {
        width: parent.width
        color: "transparent"
        font.weight: 500
    }

    objectName: "photoMenu"
    maximumWidth: 280
    radius: 20
    padding: 20
    color: Theme.cardColor
    dimColor: Qt.alpha("black", 0.54)
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)

    OwnPhotoPicture {
        anchors.horizontalCenter: parent.horizontalCenter
        width: 120
        height: 150
        url: menu.photo.url
    }
    Column {
        width: parent.width

        Choice {
            objectName: "makeMainPhoto"
            visible: !menu.photo.isMain
            icon: "star_outline"
            text: Texts.makeMainPhoto
            textColor: Theme.accentTextColor
            onClicked: {
                menu.mainWanted()
                menu.close()
            }
        }
        Choice {
            objectName: "deletePhoto"
            icon: "delete_outline"
            text: Texts.deleteOwnPhoto
            textColor: Theme.dangerColor
            onClicked: {
                menu.removalWanted()
                menu.close()
            }
        }
        Choice {
            objectName: "cancelButton"
            icon: "close"
            text: Texts.leaveOwnPhoto
            textColor: Theme.textSecondaryColor
            onClicked: menu.close()
        }
    }
}
