pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// The actions of one kind as chips, under a caption.
Column {
    id: row

    required property string caption
    required property var actions
    required property var chosen

    signal picked(action: var)

    spacing: 5

    TravelCaption { text: row.caption }

    Flow {
        width: row.width
        spacing: 5

        Repeater {
            model: row.actions.length

            CapsuleButton {
                required property int index
                readonly property var choice: row.actions[index]
                readonly property bool isChosen: row.chosen.includes(objectName)

                objectName: choice?.id ?? ""
                text: choice?.title ?? ""
                weight: Font.DemiBold
                horizontalPadding: 9
                verticalPadding: 5
                color: isChosen ? IslandPalette.deepInk : IslandPalette.ink
                fill: isChosen ? IslandPalette.green : IslandPalette.white(0.08)
                borderColor: IslandPalette.white(0.18)
                borderWidth: isChosen ? 0 : 1
                spokenRole: Accessible.CheckBox
                Accessible.name: row.caption + ": " + text
                spokenChecked: isChosen
                onClicked: row.picked(choice)
            }
        }
    }
}
