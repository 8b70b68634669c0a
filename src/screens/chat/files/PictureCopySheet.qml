import QtQuick
import Kolta.Ui
import Kolta.Screens

// Which pictures of an album are to be copied.
Sheet {
    id: sheet

    required property var pictures          // pictureChoices
    property var marks: pictures.map((picture, index) => index === 0)
    readonly property int count: marks.filter(mark => mark).length
    readonly property bool isAll: count === pictures.length
    signal chosen(var pictures)

    radius: 18

    Item {
        width: parent.width
        height: 44

        Label {
            anchors { left: parent.left; right: allButton.left; verticalCenter: parent.verticalCenter }
            text: Texts.copyPhotos
            font { pixelSize: 17; weight: 600 }
        }
        TextButton {
            id: allButton
            objectName: "allPhotosButton"
            anchors { right: parent.right; rightMargin: (contentWidth - width) / 2; verticalCenter: parent.verticalCenter }
            text: sheet.isAll ? Texts.firstPhoto : Texts.allPhotos
            textColor: Theme.accentTextColor
            onClicked: {
                const all = !sheet.isAll
                sheet.marks = sheet.pictures.map((picture, index) => all || index === 0)
            }
        }
    }
    Flow {
        width: parent.width
        topPadding: 4
        bottomPadding: 16
        spacing: 8

        Repeater {
            model: sheet.pictures

            PictureCopyTile {
                required property int index
                required property var modelData

                objectName: "photo" + index
                picture: modelData
                isChosen: sheet.marks[index]
                onClicked: sheet.marks = sheet.marks.map((mark, place) => place === index ? !mark : mark)
            }
        }
    }
    SendActionButton {
        objectName: "copyPhotosButton"
        width: parent.width
        enabled: sheet.count > 0
        opacity: enabled ? 1 : 0.4
        text: Texts.copyPhotosCount.arg(sheet.count)
        onClicked: {
            sheet.close()
            sheet.chosen(sheet.pictures.filter((picture, index) => sheet.marks[index]))
        }
    }
}
