import Kolta.Ui
import Kolta.Screens

// Cuts a photo for the profile.
CropDialog {
    objectName: "portraitCropDialog"
    title: Texts.ownPhotos
    ratio: PhotoCrop.Portrait
}
