import QtQuick
import Kolta.Ui

// Every shared element at once, to be looked at.
GradientBackground {
    id: page

    CustomTitleBar {
        id: titleBar
        width: parent.width
        transparent: true
    }
    Flow {
        anchors { fill: parent; margins: 24; topMargin: 48 }
        spacing: 20

        Column {
            spacing: 12
            Button { objectName: "button"; text: Texts.save }
            Button { text: Texts.send; icon: "send"; color: Theme.accentColor; textColor: "white" }
            Button { text: Texts.logIn; isBusy: true }
            Button { text: Texts.cancel; enabled: false }
            TextButton { text: Texts.forgotPassword }
        }
        Column {
            spacing: 12
            TextField { objectName: "field"; hint: Texts.emailOrZidExample; icon: "person" }
            TextField { objectName: "password"; text: "secret12"; isPassword: true; icon: "lock" }
            TextField { text: "Ж"; hasError: true }
            TextArea { width: 240; text: "Several lines of text, which wrap when they come to the end of the field." }
        }
        Row {
            spacing: 8
            Repeater {
                model: ["arrow_back", "search", "more_vert", "mic", "attach_file"]
                IconButton { icon: modelData }
            }
        }
        Row {
            spacing: 12
            HoneycombLoader { size: 48; strokeWidth: 3; progress: 0.7; text: "70" }
            HoneycombLoader { size: 48; strokeWidth: 3; progress: 1 }
            HoneycombLoader { size: 48; strokeWidth: 3; progress: 0 }
            HoneycombLoader { size: 24; strokeWidth: 2; progress: 0.35; colors: ["#32d74b", "#32d74b"] }
            HoneycombLoader { size: 10; strokeWidth: 1.5; progress: 0.5 }
            HexagonProgressPainter { width: 48; height: 48; progress: 0.3; color: Theme.accentColor; trackColor: Theme.selectedColor }
            HexagonBorderPainter { width: 48; height: 48; color: Theme.accentColor }
        }
        Row {
            spacing: 12
            RoundedBox {
                width: 140; height: 44
                radius: 18
                bottomRightRadius: 3
                color: Theme.bubbleSentStartColor
                endColor: Theme.bubbleSentEndColor
            }
            RoundedBox {
                width: 140; height: 44
                radius: 18
                bottomLeftRadius: 3
                color: Theme.bubbleReceivedColor
            }
            RoundedBox {
                width: 44; height: 44
                radius: 12
                color: Theme.cardColor
                borderColor: Theme.accentColor
                borderWidth: 2
            }
        }
        Row {
            spacing: 12
            AvatarCircle { size: 54; radius: 27; name: "жанна" }
            AvatarCircle { size: 54; radius: 27; name: "👨‍👩‍👧 дом" }
            AvatarCircle { size: 54 }
        }
        Column {
            spacing: 6
            ZidLabel { zid: "777 000"; size: 16 }
            ZidLabel { zid: "12-33-3"; size: 16; prefix: "ZID: " }
            ZidLabel { zid: "190482"; size: 13; prefix: "ZID " }
            ProfileZidBadge { rankColor: "#d4a843" }
        }
        GlassCapsule {
            width: 220
            leftPadding: 12
            Text { anchors.verticalCenter: parent.verticalCenter; text: "Glass"; color: Theme.foregroundColor }
        }
        GlassCapsule {
            width: 220
            height: 36
            accentColor: Theme.accentColor
        }
    }
}
