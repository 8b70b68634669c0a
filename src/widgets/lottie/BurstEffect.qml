import QtQuick
import Kolta.Ui

// An animation that runs once over everything around the middle of an item, and goes. It follows the item.
LottiePicture {
    id: burst

    required property Item target

    function follow() {
        if (!target)
            return                          // it is going, and so is this
        const middle = target.mapToItem(parent, target.width / 2, target.height / 2)
        x = middle.x - width / 2
        y = middle.y - height / 2
    }

    objectName: "burst"
    playback: LottiePicture.Once
    onFinished: destroy()
    onIsBrokenChanged: if (isBroken) destroy()
    Component.onCompleted: follow()

    FrameAnimation {
        running: true
        onTriggered: {
            burst.follow()
            const isAway = burst.x + burst.width <= 0 || burst.x >= burst.parent.width
                        || burst.y + burst.height <= 0 || burst.y >= burst.parent.height
            if (isAway)                     // scrolled out of the window: it would rest there, and this go on
                burst.destroy()
        }
    }
}
