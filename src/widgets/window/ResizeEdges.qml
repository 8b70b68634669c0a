import QtQuick

// The strips along the border by which a window without a system frame is resized.
Item {
    id: edges

    property real thickness: 4

    Repeater {
        model: [
            { edge: Qt.TopEdge, cursor: Qt.SizeVerCursor },
            { edge: Qt.BottomEdge, cursor: Qt.SizeVerCursor },
            { edge: Qt.LeftEdge, cursor: Qt.SizeHorCursor },
            { edge: Qt.RightEdge, cursor: Qt.SizeHorCursor },
            { edge: Qt.TopEdge | Qt.LeftEdge, cursor: Qt.SizeFDiagCursor },
            { edge: Qt.TopEdge | Qt.RightEdge, cursor: Qt.SizeBDiagCursor },
            { edge: Qt.BottomEdge | Qt.LeftEdge, cursor: Qt.SizeBDiagCursor },
            { edge: Qt.BottomEdge | Qt.RightEdge, cursor: Qt.SizeFDiagCursor }
        ]
        MouseArea {
            required property var modelData
            readonly property int edge: modelData.edge

            x: edge & Qt.RightEdge ? edges.width - width : 0
            y: edge & Qt.BottomEdge ? edges.height - height : 0
            width: edge & (Qt.LeftEdge | Qt.RightEdge) ? edges.thickness : edges.width
            height: edge & (Qt.TopEdge | Qt.BottomEdge) ? edges.thickness : edges.height
            cursorShape: modelData.cursor
            onPressed: Window.window.startSystemResize(edge)
        }
    }
}
