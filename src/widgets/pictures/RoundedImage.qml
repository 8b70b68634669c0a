import QtQuick

// A picture that fills its place and has rounded corners, without a layer of its own.
Item {
    id: rounded

    property alias url: picture.url             // of the service
    property alias cacheKey: picture.cacheKey
    property alias kind: picture.kind
    property alias source: picture.source       // or any other
    property alias sourceSize: picture.sourceSize
    property alias fillMode: picture.fillMode   // without round corners
    property alias status: picture.status
    property real radius: 0
    property vector4d corners: Qt.vector4d(radius, radius, radius, radius)

    function askAgain() { picture.askAgain() }

    readonly property bool isRounded: (corners.x > 0 || corners.y > 0 || corners.z > 0 || corners.w > 0)
                                      && GraphicsInfo.api !== GraphicsInfo.Software

    CachedImage {
        id: picture
        anchors.fill: parent
        visible: !rounded.isRounded
    }
    Loader {
        anchors.fill: parent
        active: rounded.isRounded && picture.status === Image.Ready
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
