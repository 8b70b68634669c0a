import Kolta.Screens

// Sets up the PIN of a group.
ChatPinDialog {
    isForGroup: true
}
