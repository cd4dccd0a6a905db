import QtQuick
import QtQuick.Layouts
import Brillhaven

StripCard {
    id: strip

    required property string banner
    required property string detail

    signal dismissed

    fill: Qt.alpha(IslandPalette.red, 0.12)

    contentItem: RowLayout {
        spacing: 8
        Accessible.role: Accessible.Grouping
        Accessible.name: strip.banner + " " + strip.detail

        Symbol {
            name: "envelope.badge.fill"
            size: 11
            color: IslandPalette.red
        }

        StripWords {
            title: strip.banner
            detail: strip.detail
            titleWeight: Font.DemiBold
            detailLines: 2
            spacing: 1
        }

        NotchIconButton {
            objectName: "dismissMail"
            systemName: "xmark"
            help: "Dismiss"
            size: 9
            diameter: 18
            color: IslandPalette.secondaryInk
            onClicked: strip.dismissed()
        }
    }
}
