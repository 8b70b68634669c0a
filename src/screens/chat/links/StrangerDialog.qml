import QtQuick
import Kolta.Ui
import Kolta.Screens

// Asks before a link from outside begins a chat with somebody: any page can hold one, and they would learn who has come.
ConfirmDialog {
    property LinkVisits visits              // null once whoever has opened the link is gone
    property linkedPlace place

    objectName: "strangerDialog"
    title: place.name
    message: Texts.beginChatQuestion
    confirmText: Texts.beginChat
    onAccepted: visits?.visit(place)
}
