import QtQuick

// Keeps a popup's component and makes the popup only while it is open.
Loader {
    id: loader

    function open() {
        active = true
        item.open()
    }

    active: false
    visible: false                          // a popup is shown in a layer of its own, and takes no place here

    Connections {
        target: loader.item
        function onGone() { loader.active = false }
    }
}
