import QtQuick
import Kolta.Ui
import Kolta.Screens

// The only emoji of a message, where there is an animation of it: it plays when the message is seen for the first time.
LottiePicture {
    required property MessageRowItem row

    Component.onCompleted: if (ReactionMotion.takeFirstSight(row.message)) playback = LottiePicture.Once
}
