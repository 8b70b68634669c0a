import QtQuick
import Kolta.Ui
import Kolta.Screens

// The transcript of a voice message, below it.
TranscriptItem {
    id: view

    property bool isMine: false
    readonly property bool isOnDark: isMine && Theme.dark
    readonly property color mutedColor: isOnDark ? Qt.alpha("white", 0.62) : Theme.textSecondaryColor
    readonly property color textColor: isOnDark ? Qt.alpha("white", 0.9) : Theme.dark ? Qt.alpha("white", 0.92) : Qt.alpha("black", 0.88)
    readonly property color accentColor: isOnDark ? "white" : Theme.accentColor
    readonly property color dividerColor: isOnDark ? Qt.alpha("white", 0.22) : Qt.alpha(mutedColor, 0.28)
    property bool isFolded: false
    property Face front: first

    function show() {
        if (kind === front.kind)
            return
        const before = front
        front = before === first ? second : first
        front.kind = kind
        if (before.kind === TranscriptItem.Absent)
            front.opacity = 1
        else
            change.restart()
        before.z = 0
        front.z = 1
    }

    implicitHeight: kind === TranscriptItem.Absent ? 0 : 12 + front.height
    height: implicitHeight
    clip: heightChange.running
    onChanged: show()
    Component.onCompleted: {
        show()
        growth.enabled = true
    }
    Behavior on height {
        id: growth
        enabled: false
        NumberAnimation { id: heightChange; duration: Motion.ms(300); easing.type: Easing.OutQuint }
    }
    SequentialAnimation {
        id: change
        ParallelAnimation {
            NumberAnimation { target: view.front; property: "opacity"; from: 0; to: 1; duration: Motion.ms(300); easing: Motion.easeOut }
            NumberAnimation {
                target: view.front === first ? second : first
                property: "opacity"; from: 1; to: 0; duration: Motion.ms(300); easing.type: Easing.InQuad
            }
        }
        ScriptAction { script: (view.front === first ? second : first).kind = TranscriptItem.Absent }
    }

    Rectangle {
        y: 6
        width: view.width
        height: 0.5
        visible: view.kind !== TranscriptItem.Absent
        color: view.dividerColor
    }

    component Face: Loader {
        property int kind: TranscriptItem.Absent
        y: 12
        width: view.width
        sourceComponent: [null, offer, waiting, words, silent, failed, unsupported][kind]
    }
    Face { id: first }
    Face { id: second }

    component Action: Pressable {
        property alias icon: sign.name
        property alias text: label.text

        objectName: "transcribe" + view.sound.id
        height: 32
        radius: 8
        cursorShape: Qt.PointingHandCursor
        Accessible.role: Accessible.Button
        Accessible.name: text
        onClicked: view.request()

        Icon {
            id: sign
            anchors.verticalCenter: parent.verticalCenter
            size: 15
            color: view.mutedColor
        }
        Label {
            id: label
            anchors { left: sign.right; leftMargin: 6; right: parent.right; verticalCenter: parent.verticalCenter }
            color: view.mutedColor
            font { pixelSize: 13; weight: 600 }
        }
    }
    component Note: Label {
        topPadding: 3
        bottomPadding: 5
        color: view.mutedColor
        font { pixelSize: 12; italic: true }
    }
    Component { id: offer; Action { icon: "subject"; text: Texts.transcribe } }
    Component { id: failed; Action { icon: "refresh"; text: Texts.transcribeAgain } }
    Component { id: silent; Note { text: Texts.nothingSaid } }
    Component { id: unsupported; Note { text: Texts.noTranscript } }
    Component {
        id: waiting
        Item {
            id: wait

            property real progress: view.progress
            Behavior on progress { NumberAnimation { duration: Motion.ms(500); easing: Motion.easeOut } }

            height: 38

            Shine {
                width: name.x + name.width
                height: 30
                color: view.mutedColor
                highlight: view.accentColor
                reach: 0.22

                Icon {
                    id: subject
                    anchors.verticalCenter: parent.verticalCenter
                    name: "subject"
                    size: 15
                    color: view.mutedColor
                }
                Label {
                    id: name
                    anchors { left: subject.right; leftMargin: 6; verticalCenter: parent.verticalCenter }
                    text: Texts.transcribing
                    color: view.mutedColor
                    font { pixelSize: 13; weight: 600 }
                }
            }
            Label {
                anchors.right: parent.right
                height: 30
                text: Math.round(100 * wait.progress) + "%"
                color: view.mutedColor
                font { pixelSize: 12; weight: 700 }
                verticalAlignment: Text.AlignVCenter
            }
            Rectangle {
                y: 30
                width: parent.width
                height: 3
                radius: 2
                color: Qt.alpha(view.mutedColor, 0.22)

                Rectangle {
                    width: wait.progress * wait.width
                    height: 3
                    radius: 2
                    gradient: Gradient {
                        orientation: Gradient.Horizontal
                        GradientStop { position: 0; color: view.mutedColor }
                        GradientStop { position: 1; color: view.accentColor }
                    }
                }
            }
        }
    }
    Component {
        id: words
        Column {
            topPadding: 2
            bottomPadding: view.isStreaming ? 6 : 4
            spacing: 3

            Loader {
                width: view.width
                sourceComponent: view.isStreaming ? growing : whole
            }
            Component {
                id: whole
                Label {
                    objectName: "transcript" + view.sound.id
                    text: view.text
                    color: view.textColor
                    font.pixelSize: 17
                    lineHeight: 23
                    lineHeightMode: Text.FixedHeight
                    wrapMode: Text.Wrap
                    maximumLineCount: view.isLong && view.isFolded ? 6 : undefined
                }
            }
            Component {
                id: growing
                Shine {
                    height: part.height
                    color: view.textColor
                    highlight: view.accentColor
                    reach: 0.34
                    Loader {
                        id: part
                        width: parent.width
                        sourceComponent: whole
                    }
                }
            }
            Pressable {
                objectName: "foldTranscript" + view.sound.id
                width: fold.x + fold.width + 4          // as much as the arrow leaves before itself
                height: 26
                visible: view.isLong
                radius: 8
                cursorShape: Qt.PointingHandCursor
                Accessible.role: Accessible.Button
                Accessible.name: fold.text
                onClicked: view.isFolded = !view.isFolded

                Icon {
                    id: arrow
                    anchors.verticalCenter: parent.verticalCenter
                    name: "keyboard_arrow_down"
                    size: 15
                    color: view.mutedColor
                    rotation: view.isFolded ? 0 : 180
                    Behavior on rotation { NumberAnimation { duration: Motion.ms(400); easing: Motion.easeOut } }
                }
                Label {
                    id: fold
                    anchors { left: arrow.right; leftMargin: 3; verticalCenter: parent.verticalCenter }
                    text: view.isFolded ? Texts.showTranscript : Texts.foldTranscript
                    color: view.mutedColor
                    font { pixelSize: 11; weight: 600 }
                }
            }
        }
    }
}
