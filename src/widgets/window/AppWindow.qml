import QtQuick
import Kolta.Ui

// The program's window without the system's title bar, and its layers from bottom to top.
Window {
    id: window

    default property alias first: pageLayer.first               // the screen below all pages
    readonly property Item pageLayer: pageLayer                 // what dialogs and menus lie over
    readonly property Item popupLayer: popupLayer               // dialogs and menus
    readonly property Item toastLayer: toastLayer
    readonly property Item effectLayer: effectLayer             // bursts and flights
    property alias cover: coverLayer.source                     // the page that hides all of these; empty: none
    readonly property Item diagnosticLayer: diagnosticLayer

    width: 1100
    height: 720
    minimumWidth: 380
    minimumHeight: 500
    title: "KOLTA"
    flags: Qt.Window | Qt.FramelessWindowHint
    color: Theme.scaffoldBackgroundColor
    contentItem { x: hair; y: hair }

    // On a screen of one and a half pixels to the unit, many a text lies exactly between two of them, and each letter
    // would choose its side by itself: crooked words, and some without their feet.
    readonly property real hair: Screen.devicePixelRatio % 1 === 0 ? 0 : 0.01

    PageStack {
        id: pageLayer
        anchors.fill: parent
    }
    PopupLayer {
        id: popupLayer
        anchors.fill: parent
    }
    Item {
        id: toastLayer
        anchors.fill: parent

        Repeater {
            model: AppToast.toasts
            ToastView {}
        }
        Repeater {
            model: AppToast.revealed
            LetterToast {}
        }
    }
    EffectLayer {
        id: effectLayer
        anchors.fill: parent
    }
    CoverLayer {
        id: coverLayer
        anchors.fill: parent
    }
    Item {
        id: diagnosticLayer
        anchors.fill: parent
    }
    Rectangle {                             // keeps it apart from windows of its own colour
        anchors.fill: parent
        visible: window.visibility === Window.Windowed
        color: "transparent"
        border { width: 1 / Screen.devicePixelRatio; pixelAligned: false; color: Theme.dividerColor }
    }
    ResizeEdges {
        anchors.fill: parent
        visible: window.visibility === Window.Windowed
    }
}
