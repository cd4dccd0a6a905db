import QtQuick
import Brillhaven

SettingsCard {
    id: card

    /// A list of `ConnectorLine`.
    required property var tools

    signal switched(string name, bool isOn)

    visible: tools.length > 0

    SettingsNote { text: "New tools start off." }
    ConnectorRows {
        lines: card.tools
        onSwitched: (name, isOn) => card.switched(name, isOn)
    }
}
