import QtQuick

// A click, however long the button stays down: a TapHandler drops what it takes for a long press.
TapHandler {
    longPressThreshold: 3600
}
