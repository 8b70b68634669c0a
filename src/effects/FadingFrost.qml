import QtQuick
import Kolta.Ui

// The band into which a list fades below a bar at the bottom.
Rectangle {
    gradient: Gradient {
        GradientStop { position: 0; color: Qt.alpha(Theme.listFadeColor, 0) }
        GradientStop { position: 0.45; color: Qt.alpha(Theme.listFadeColor, 0.65) }
        GradientStop { position: 0.72; color: Theme.listFadeColor }
    }
}
