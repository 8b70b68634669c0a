import QtQuick
import Kolta.Ui
import Kolta.Screens

FormField {
    width: parent.width
    icon: "lock"
    label: Texts.password
    isPassword: true
    inputMethodHints: Qt.ImhSensitiveData | Qt.ImhNoPredictiveText | Qt.ImhNoAutoUppercase
}
