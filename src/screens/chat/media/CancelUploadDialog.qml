import QtQuick
import Kolta.Ui
import Kolta.Screens

// Asks whether a video shall not be sent after all.
ConfirmDialog {
    property ConversationMessages messages
    property var messageId

    title: Texts.cancelUploadTitle
    message: Texts.cancelUploadQuestion
    cancelText: Texts.cancelUploadNo
    confirmText: Texts.cancelUploadYes
    isDanger: true
    onAccepted: {
        if (messages)
            messages.cancelUpload(messageId)
    }
}
