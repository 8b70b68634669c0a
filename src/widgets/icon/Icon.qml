import QtQuick
import Kolta.Ui

// An icon of the Material set by its name, such as "arrow_back".
Text {
    property string name
    property real size: 24

    width: size
    height: size
    text: IconFont.glyph(name)
    color: Theme.foregroundColor
    font.family: "Kolta Pictures"
    font.pixelSize: size
    font.hintingPreference: Font.PreferNoHinting        // it would press small pictures into whole pixels
    lineHeight: size
    lineHeightMode: Text.FixedHeight
    horizontalAlignment: Text.AlignHCenter
    verticalAlignment: Text.AlignVCenter
    textFormat: Text.PlainText
}
