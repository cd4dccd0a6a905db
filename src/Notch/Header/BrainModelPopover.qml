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

        sourceComponent: BrainModelPicker {
            onSelected: popover.close() // qmllint disable unqualified
        }
    }
}
