import QtQuick
import Brillhaven

/// A `NumberAnimation` of `time` milliseconds, or a leap if the user has asked the desktop that nothing moves.
NumberAnimation {
    required property int time

    duration: ReducedMotion.isOn ? 0 : time
}
