import QtQuick
import Brillhaven

SetupCard {
    id: card

    required property string title
    required property string detail
    required property bool ok
    property bool isRequired: true
    /// True if the device is missing, so that there is nothing to grant.
    property bool isAbsent: false

    signal grant()

    gap: 12
    leading: Symbol {
        width: 20
        name: card.ok ? "checkmark" : "lock.open"
        size: 12
        textScale: 1
        color: card.ok ? SetupPalette.accentLive : SetupPalette.textMuted
    }
    trailing: [
        SetupText {
            visible: card.ok || card.isAbsent
            text: card.ok ? "On" : "Not found"
            weight: Font.DemiBold
            color: card.ok ? SetupPalette.accentLive : SetupPalette.accentWarn
        },
        SetupButton {
            visible: !card.ok && !card.isAbsent
            text: card.isRequired ? "Grant" : "Enable"
            horizontalPadding: 10
            verticalPadding: 5
            Accessible.name: text + " " + card.title
            onClicked: card.grant()
        }
    ]

    Row {
        spacing: 6

        SetupText {
            text: card.title
            weight: Font.DemiBold
        }

        SetupCaption {
            anchors.verticalCenter: parent.verticalCenter
            text: card.isRequired ? "Needed" : "Optional"
        }
    }

    SetupNote {
        text: card.isAbsent ? "" : card.detail
        color: SetupPalette.textMuted
    }

    SetupNote {
        isNews: true
        text: card.isAbsent ? "No microphone was found. Connect one and refresh, or go on: typed Chat and Sessions work without it." : ""
        color: SetupPalette.accentWarn
    }
}
