import QtQuick
import Kolta.Ui
import Kolta.Screens

// The music and the voice messages of a chat. The program's one player plays them.
SharedPage {
    id: page

    property alias source: sounds.source

    objectName: "sharedAudioPage"
    title: Texts.sharedSounds
    isClosed: sounds.isClosed

    SharedSoundRows {
        id: sounds
    }
    RowList {
        anchors.fill: parent
        focus: true
        activeFocusOnTab: true
        model: sounds.rows
        emptyText: Texts.noSharedSounds
        delegate: SharedRow {
            id: row

            readonly property bool isHeld: AudioPlayer.attachmentId === record.id
            readonly property bool isLoading: isHeld && AudioPlayer.isLoading
            readonly property bool isPlaying: isHeld && AudioPlayer.isPlaying

            objectName: "sharedSound" + index
            sideMargin: page.sideMargin
            signRadius: 20
            signColor: Theme.soundButtonColor
            title: record.soundName
            subtitle: record.soundFacts
            onClicked: sounds.play(record.id)

            Icon {
                anchors.centerIn: parent
                visible: !row.isLoading
                name: row.isPlaying ? "pause" : "play_arrow"
                size: 22
                color: Theme.soundSignColor
            }
            Loader {
                anchors.centerIn: parent
                active: row.isLoading
                sourceComponent: HoneycombLoader {
                    size: 24
                    strokeWidth: 2
                    colors: [Theme.soundSignColor, Theme.soundSignColor]
                }
            }
        }
    }
}
