import QtQuick
import Kolta.Ui
import Kolta.Screens

// Shows the screen that belongs to the state of the sign-in: a new one fades in at once, the old one is gone. Only the
// first stays below the second, which takes a moment to be drawn.
FocusScope {
    id: view

    property bool wasShown: false
    readonly property bool canCheck: wasShown && RootScreen.isReady

    function show() {
        loader.source = ""
        if (!first.active || RootScreen.name !== "SplashScreen")
            loader.source = Qt.resolvedUrl(RootScreen.name + ".qml")
    }

    Component.onCompleted: show()
    onCanCheckChanged: check.begin()

    StartupCheck {
        id: check
    }
    Connections {
        target: view.Window.window
        enabled: !view.wasShown
        function onFrameSwapped() { view.wasShown = true }
    }
    Connections {
        target: RootScreen
        function onChanged() {
            Navigator.closeAll()            // what lies over the one before
            if (RootScreen.name === "AccountTransitionScreen")
                AppToast.dismiss()          // it may offer to do something for the account that is left
            view.show()
            fade.restart()
        }
    }
    Loader {
        id: first
        anchors.fill: parent
        source: "SplashScreen.qml"
    }
    Loader {
        id: loader
        anchors.fill: parent
        focus: true
    }
    NumberAnimation {
        id: fade
        target: loader
        property: "opacity"
        from: 0
        to: 1
        duration: Motion.ms(220)
        easing.type: Easing.OutQuint
        onStopped: {
            first.active = false
            check.end()                     // until then it may still find out who is signed in
        }
    }
}
