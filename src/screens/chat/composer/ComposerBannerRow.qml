import QtQuick
import Kolta.Ui
import Kolta.Screens

// Which message the text answers or changes, and the way out of that.
ComposerStrip {
    id: row

    property composerBanner banner

    title: banner.title
    closeButton.objectName: "closeBannerButton"
    picture: QuoteThumbnail {
        visible: preview.thumbnailUrl !== ""
        preview: row.banner.preview
        size: 34
    }
    detail: RichText {
        width: parent.width
        text: row.banner.preview.label
        color: Theme.textSecondaryColor
        font.pixelSize: 13
        maximumLineCount: 1
    }
}
