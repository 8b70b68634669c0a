import QtQuick
import Kolta.Ui

// Where dialogs and menus lie. Those asked for by name are made here and go when they are closed.
Item {
    id: layer

    Connections {
        target: Navigator
        function onPopupRequested(source, properties) {
            const component = Qt.createComponent(source)
            const popup = component.createObject(layer, properties)
            if (popup === null) {
                console.warn(component.errorString())
                return
            }
            popup.gone.connect(() => popup.destroy())
            popup.open()
        }
    }
}
