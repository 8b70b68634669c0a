import QtQuick
import Kolta.Ui

// Lets the pointer pull a sheet down. Far or fast enough, and it closes; else it comes back.
FlingHandler {
    id: pull

    required property Popup sheet
    required property Item panel
    property real distance: 0               // that the panel is below its place

    xAxis.enabled: false
    enabled: sheet.isOpen
    onActiveTranslationChanged: if (active) distance = Math.max(0, activeTranslation.y)
    onActiveChanged: {
        back.stop()
        if (active)
            return
        if (distance > panel.height / 2 || distance > 0 && speed.y > 700)
            sheet.close()
        else
            back.start()
    }

    readonly property Connections opening: Connections {
        target: pull.sheet
        function onOpened() {               // it may have been pulled away the last time
            pull.back.stop()
            pull.distance = 0
        }
    }
    readonly property NumberAnimation back: NumberAnimation {
        target: pull
        property: "distance"
        to: 0
        duration: Motion.ms(200)
        easing.type: Easing.OutCubic
    }
}
