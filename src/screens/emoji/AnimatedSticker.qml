import QtQuick
import Kolta.Ui

// A sticker that is a Lottie animation.
LottiePicture {
    id: sticker

    property string missingText             // in its place when there is no file,
    property string brokenText              // and when it can't be read
    property real textSize: 28
    property real loaderSize
    property real loaderStroke
    property real loaderStrength
    property bool isMissing: false
    property bool isPaused: false           // for a moment, when it is asked for again

    playback: Theme.lite ? LottiePicture.Still : LottiePicture.Loop
    onUrlChanged: isMissing = false
    onMissed: {
        isMissing = true
        RecentPictures.miss(sticker)
    }
    onIsPausedChanged: {
        isMissing = false
        askAgain()
    }

    Loader {
        anchors.centerIn: parent
        active: !sticker.isShown && !sticker.isBroken
        sourceComponent: HoneycombLoader {
            size: sticker.loaderSize
            strokeWidth: sticker.loaderStroke
            colors: [Qt.alpha(Theme.primaryColor, sticker.loaderStrength), Qt.alpha(Theme.primaryColor, sticker.loaderStrength)]
        }
    }
    RichText {
        anchors.centerIn: parent
        text: sticker.isMissing ? sticker.missingText : sticker.isBroken ? sticker.brokenText : ""
        font.pixelSize: sticker.textSize
    }
}
