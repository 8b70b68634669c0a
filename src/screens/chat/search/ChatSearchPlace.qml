import QtQuick
import Kolta.Ui
import Kolta.Screens

// Where an open chat's search appears, in place of the header. Ctrl+F opens it.
Loader {
    id: place

    required property ChatScreenItem screen
    required property Item messages         // a click there is part of the search
    readonly property ChatSearch search: screen.search
    property Item focusBefore

    active: search.isOpen
    sourceComponent: ChatSearchBar { search: place.search }
    onLoaded: {
        focusBefore = Window.activeFocusItem
        item.forceActiveFocus()
    }

    Shortcut {
        sequences: [StandardKey.Find]
        enabled: place.screen.isInFront
        onActivated: if (!KeyboardFocus.isEnclosed()) place.search.open()
    }
    Connections {
        target: place.search
        function onOpenChanged() {
            const isElsewhere = !place.activeFocus && !place.messages.activeFocus      // the user writes there by now
            if (place.search.isOpen || isElsewhere)
                return
            const next = place.focusBefore?.enabled ? place.focusBefore : place.messages       // nobody writes while these are marked
            next.forceActiveFocus()
        }
    }
}
