import QtQuick
import Kolta.Ui
import Kolta.Screens

// Takes an email address or a ZID.
FormField {
    objectName: "loginField"
    width: parent.width
    icon: "person"
    label: Texts.emailOrZid
    hint: Texts.emailOrZidExample
    inputMethodHints: Qt.ImhEmailCharactersOnly | Qt.ImhNoAutoUppercase
}
