import QtQuick

// A picture that fills its place and has rounded corners, without a layer of its own.
Item {
    id: rounded

    property alias source: picture.source
    property alias sourceSize: picture.sourceSize
    property alias status: picture.status
    property alias asynchronous: picture.asynchronous
    property real radius: 0
    property vector4d corners: Qt.vector4d(radius, radius, radius, radius)

    readonly property bool hasShaders: GraphicsInfo.api !== GraphicsInfo.Software

    Image {
        id: picture
        anchors.fill: parent
        visible: !rounded.hasShaders
        asynchronous: true
        fillMode: Image.PreserveAspectCrop
    }
    Loader {
        anchors.fill: parent
        active: rounded.hasShaders && picture.status === Image.Ready
        sourceComponent: RoundedShader {
            readonly property real scale: Math.max(width / picture.implicitWidth, height / picture.implicitHeight)
            readonly property real partWidth: width / scale / picture.implicitWidth
            readonly property real partHeight: height / scale / picture.implicitHeight

            source: picture
            corners: rounded.corners
            part: Qt.vector4d((1 - partWidth) / 2, (1 - partHeight) / 2, partWidth, partHeight)
        }
    }
}
