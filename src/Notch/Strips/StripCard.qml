import QtQuick.Layouts
import Brillhaven

CardFrame {
    Layout.fillWidth: true
    radius: 10
    borderWidth: 0
    verticalPadding: 6
}
