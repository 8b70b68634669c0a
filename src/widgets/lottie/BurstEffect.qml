import QtQuick
import Kolta.Ui

// An animation that runs once over everything around its middle, and goes.
LottiePicture {
    id: burst

    required property point middle
    required property real size

    objectName: "burst"
    x: middle.x - size / 2
    y: middle.y - size / 2
    width: size
    height: size
    playback: LottiePicture.Once
    onFinished: destroy()
    onIsBrokenChanged: if (isBroken) destroy()
}
