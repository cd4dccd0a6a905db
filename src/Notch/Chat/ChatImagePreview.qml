import QtQuick
import Brillhaven

/// A screenshot of a message, or its name if the file is no image any more.
Item {
    id: preview

    required property string path
    readonly property string fileName: path.slice(path.lastIndexOf("/") + 1)

    implicitHeight: image.isUnreadable ? chip.height : image.height

    RoundedImage {
        id: image

        width: Math.round(Math.min(preview.width, 168 * aspectRatio))
        height: aspectRatio > 0 ? Math.round(Math.min(168, preview.width / aspectRatio)) : 168
        visible: aspectRatio > 0
        path: preview.path
        radius: 10
        Accessible.role: Accessible.Graphic
        Accessible.name: "Screenshot " + preview.fileName

        InnerBorder {
            radius: image.radius
            lineColor: IslandPalette.white(0.12)
        }

        HelpTip { text: preview.fileName }
    }

    Rectangle {
        id: chip

        objectName: "missingImage"
        width: name.x + name.width + 8
        height: Math.max(symbol.height, name.height) + 12
        visible: image.isUnreadable
        radius: 8
        color: IslandPalette.white(0.05)

        Symbol {
            id: symbol

            x: 8
            anchors.verticalCenter: parent.verticalCenter
            name: "photo"
            size: 11
            color: IslandPalette.secondaryInk
        }

        IslandText {
            id: name

            x: symbol.x + symbol.width + 6
            width: Math.min(Math.ceil(implicitWidth), preview.width - x - 8)
            anchors.verticalCenter: parent.verticalCenter
            text: preview.fileName
            maximumLineCount: 1
            size: 10
            weight: Font.Medium
            monospaced: true
            color: IslandPalette.secondaryInk
        }
    }
}
