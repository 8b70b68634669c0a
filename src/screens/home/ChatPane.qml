import QtQuick
import Kolta.Ui
import Kolta.Screens

// The open chat; while there is none, the program's name.
Item {
    id: pane

    required property Home home
    required property bool isAlone          // in a narrow window: it covers the list and leads back to it
    property url conversation: Qt.resolvedUrl("ChatScreen.qml")
    readonly property Item chat: screen.item
    readonly property bool isOpen: chat !== null

    function show() {
        if (screen.activeFocus)
            Qt.inputMethod.commit()         // what it still composes is the old chat's
        screen.source = ""
        if (home.openChat.id !== 0)
            screen.setSource(conversation, { record: home.openChat.record, targetMessageId: home.openChat.targetMessageId,
                                             isFromNotification: home.openChat.isFromNotification, textScale: 0.95, focus: true })
    }

    function takeFocus() { screen.forceActiveFocus() }

    onConversationChanged: show()

    Connections {
        target: pane.home.openChat
        function onChanged() { pane.show() }
    }
    Label {
        anchors.centerIn: parent
        visible: !pane.isOpen
        text: "KOLTA"
        color: Qt.alpha(Theme.textSecondaryColor, 0.15)
        font { pixelSize: 28; weight: 100; letterSpacing: 8 }
    }
    Loader {
        id: screen
        anchors.fill: parent
        focus: true
    }
    Binding {                               // what is being written survives another width of the window
        target: screen.item
        when: screen.item !== null
        property: "canGoBack"
        value: pane.isAlone
    }
    Connections {
        target: screen.item
        ignoreUnknownSignals: true
        function onBack() { pane.home.openChat.close() }
    }
}
