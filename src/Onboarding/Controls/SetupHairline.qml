import QtQuick
import Brillhaven

Rectangle {
    width: parent?.width ?? 0
    height: 1
    color: SetupPalette.hairline
}
