import Kolta.Ui
import Kolta.Screens

// Cuts a photo for an avatar.
CropDialog {
    objectName: "circleCropDialog"
    title: Texts.avatarCropping
    ratio: PhotoCrop.Square
    isRound: true
}
