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
        source: "BrainModelPicker.qml" // by its address, so that the settings' controls are not read at launch
    }

    Connections {
        function onSelected() { popover.close() }

        target: (popover.contentItem as Loader).item
    }
}
