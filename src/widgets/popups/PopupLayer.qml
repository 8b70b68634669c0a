import QtQuick
import Kolta.Ui

// Where dialogs and menus lie. Those asked for by name are made here and go when they are closed.
PopupHost {
    id: layer

    property var named: []                  // those made here

    Binding {
        target: Navigator
        property: "isFilled"
        value: Array.from(layer.children).some(item => item?.isOpen === true && item.fillsWindow === true && !item.makesWay)
    }
    Connections {
        target: Navigator
        function onPopupRequested(source, properties) {
            const component = Qt.createComponent(source)
            const popup = component.createObject(layer, properties)
            if (popup === null) {
                console.warn(component.errorString())
                return
            }
            layer.named.push(popup)
            popup.gone.connect(() => {
                layer.named = layer.named.filter(other => other !== popup)
                popup.destroy()
            })
            popup.open()
        }
        function onPopupsDismissed() {
            const open = Array.from(layer.children).filter(item => item?.isOpen === true).reverse()
            open.forEach(popup => popup.close())
            layer.named.forEach(popup => popup.destroy())       // what they show is about to go
            layer.named = []
        }
    }
}
