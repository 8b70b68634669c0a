import QtQuick
import Kolta.Ui

// Text as it stands: what somebody wrote is never taken for markup.
Text {
    color: Theme.foregroundColor
    elide: Text.ElideRight
    textFormat: Text.PlainText
}
