import QtQuick

// Keeps a popup's component and makes the popup only while it is open.
Loader {
    id: loader

    function open() {
        active = true
        item.open()
    }

    active: false

    Connections {
        target: loader.item
        function onGone() { loader.active = false }
    }
}
