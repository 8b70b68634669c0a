import QtQuick

// Lets the buttons at the lower edge be seen over any picture.
Rectangle {
    gradient: Gradient {
        GradientStop { position: 0; color: "transparent" }
        GradientStop { position: 1; color: Qt.alpha("black", 0.55) }
    }
}
