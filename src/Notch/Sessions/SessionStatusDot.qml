import QtQuick
import Brillhaven

StatusDot {
    /// A `SessionCardMarks.Activity`.
    required property int activity

    color: {
        switch (activity) {
        case SessionCardMarks.Waiting: return IslandPalette.amber
        case SessionCardMarks.Working: return IslandPalette.green
        case SessionCardMarks.Failed: return IslandPalette.red
        default: return IslandPalette.faintInk
        }
    }
}
