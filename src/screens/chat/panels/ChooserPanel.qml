import QtQuick
import Kolta.Ui
import Kolta.Screens

// What a chooser shows, wherever it stands. When it goes, the keyboard is where it was before.
FocusScope {
    required property Chooser chooser
    required property Component content
    property Item focusBefore

    Component.onCompleted: focusBefore = Window.activeFocusItem
    Component.onDestruction: if (activeFocus && focusBefore !== null) focusBefore.forceActiveFocus()
}
