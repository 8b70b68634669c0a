import QtQuick
import Kolta.Ui
import Kolta.Screens

// The faces of those who see none of the user's stories, and the way to change who they are.
Item {
    id: section

    implicitHeight: 56

    HiddenStoryViewers {
        id: people
    }
    HoneycombLoader {
        anchors.centerIn: parent
        visible: people.isLoading
    }
    ProfileRoundIconButton {
        id: edit
        objectName: "editHiddenFrom"
        x: 16
        anchors.verticalCenter: parent.verticalCenter
        visible: !people.isLoading
        icon: faces.count > 0 ? "edit" : "add"
        label: Texts.hideStoriesFrom
        onClicked: editor.open()

        Rectangle {
            anchors.fill: parent
            radius: edit.radius
            color: "transparent"
            border { width: 1; color: Qt.alpha(Theme.textSecondaryColor, 0.2) }
        }
    }
    Label {
        objectName: "hiddenFromNobody"
        anchors { left: edit.right; leftMargin: 12; verticalCenter: parent.verticalCenter }
        visible: !people.isLoading && faces.count === 0
        text: people.isKnown ? Texts.storiesHiddenFromNobody : Texts.storyHideListUnknown
        color: Theme.textSecondaryColor
        font.pixelSize: 13
    }
    ListView {
        id: faces
        anchors { left: edit.right; leftMargin: 12; right: parent.right; verticalCenter: parent.verticalCenter }
        height: 44
        orientation: ListView.Horizontal
        interactive: contentWidth > width
        boundsBehavior: Flickable.StopAtBounds
        spacing: 6
        clip: true
        model: people.hidden
        delegate: AvatarCircle {
            required property listedPerson record

            objectName: "hiddenFrom" + record.id
            size: 44
            radius: 22
            url: record.avatarUrl
            name: record.name
            Accessible.role: Accessible.Graphic
            Accessible.name: record.name
        }

        SidewaysWheel {
            strip: faces
            enabled: faces.interactive
        }
    }
    PopupLoader {
        id: editor
        sourceComponent: HideFromEditor {
            viewers: people
        }
    }
}
