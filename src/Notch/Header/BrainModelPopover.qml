import QtQuick
import Brillhaven

/// The model picker, made anew at each opening.
Popover {
    id: popover

    implicitWidth: 350
    implicitHeight: 370
    padding: 16

    contentItem: Loader {
        active: popover.visible
        focus: true
        source: "BrainModelPicker.qml" // a file name, so that the settings' controls aren't read at launch
    }

    Connections {
        function onSelected() { popover.close() }

        target: (popover.contentItem as Loader).item
    }
}
