import QtQuick
import Kolta.Screens
import Kolta.Ui

// A conversation with its messages as people see them.
Rectangle {
    id: page

    property ConversationList list: null
    property ConversationMessages messages: null

    objectName: "page"
    anchors.fill: parent
    color: Theme.scaffoldBackgroundColor

    Loader {
        anchors.fill: parent
        active: page.list !== null
        sourceComponent: ConversationArea {
            list: page.list
            topInset: 10
            delegate: MessageRow { messages: page.messages }

            MessagePopups { messages: page.messages }
        }
    }
    DropArea {
        id: target
        property var droppedIds: []
        objectName: "target"
        width: 60
        height: 60
        keys: ["message"]
        onDropped: drop => droppedIds = drop.source.messageIds
    }
}
