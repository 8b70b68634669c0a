import QtQuick
import Kolta.Ui
import Kolta.Screens

// One emoji that people reacted with, and who or how many they are.
Pressable {
    id: view

    required property reactionChip chip
    required property MessageRowItem row
    property bool popsIn: false
    property real time: 1                   // s since it came

    // A spring that comes to rest at 1, a little beyond at first
    readonly property real grown: time >= 1 ? 1 : 1 - Math.exp(-10.4 * time) * (Math.cos(8.476 * time) + 1.227 * Math.sin(8.476 * time))

    // A white bubble can't be lit
    readonly property bool isMarkedOnWhite: chip.isMine && !row.look.isMine && !Theme.dark
    readonly property color markOnWhite: Qt.tint(Theme.bubbleReceivedColor, Qt.alpha(Theme.accentColor, 0.15))

    function lit(color, share) { return Qt.tint(color, Qt.rgba(1, 1, 1, share)) }

    objectName: "reaction" + chip.emoji
    width: content.width + 12
    height: 30
    radius: 16
    hasVeil: false
    opacity: Math.min(grown, 1)
    scale: Math.min(grown, 1.3)
    cursorShape: Qt.PointingHandCursor
    Accessible.role: Accessible.Button
    Accessible.name: chip.emoji

    NumberAnimation on time {
        running: view.popsIn
        from: 0
        to: 1
        duration: Motion.ms(1000)
    }
    RoundedBox {
        anchors.fill: parent
        radius: 15
        color: view.isMarkedOnWhite ? view.markOnWhite
               : view.row.look.isMine ? view.lit(Theme.bubbleSentStartColor, view.chip.isMine ? 0.26 : 0.14)
                                      : view.lit(Theme.bubbleReceivedColor, view.chip.isMine ? 0.22 : 0.12)
        endColor: view.isMarkedOnWhite ? view.markOnWhite
                  : view.row.look.isMine ? view.lit(Theme.bubbleSentEndColor, view.chip.isMine ? 0.26 : 0.14)
                                         : view.lit(Theme.bubbleReceivedColor, view.chip.isMine ? 0.14 : 0.06)
        borderColor: view.isMarkedOnWhite ? Qt.alpha(Theme.accentColor, 0.45)
                                          : Qt.alpha("white", view.chip.isMine ? 0.45 : view.row.look.isMine ? 0.18 : 0.1)
        borderWidth: 0.6
    }
    Row {
        id: content
        x: 6
        y: 3
        spacing: 3

        AnimatedReactionEmoji {
            width: 24
            height: 24
            emoji: view.chip.emoji
            messageId: view.row.recordId
            plays: view.row.look.reactionsPlay
            bursts: view.row.look.reactionsBurst
        }
        Row {
            spacing: 2

            OverlappingFaces {
                visible: people.length > 0
                people: view.chip.faces
                edge: people.length > 1 ? 1 : 0
                letterColor: "white"
            }
            Label {
                visible: view.chip.count > 0
                height: 24
                text: view.chip.count
                color: view.chip.isMine ? Theme.secondaryColor : Theme.textSecondaryColor
                font { pixelSize: view.chip.faces.length > 0 ? 12 : 13; weight: view.chip.faces.length > 0 ? 400 : 600 }
                verticalAlignment: Text.AlignVCenter
            }
        }
    }
}
