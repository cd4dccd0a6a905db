import QtQuick
import Brillhaven

/// A `NumberAnimation` of `time` milliseconds, or a jump if the user has switched animations off on the desktop.
NumberAnimation {
    required property int time

    duration: ReducedMotion.isOn ? 0 : time
}
