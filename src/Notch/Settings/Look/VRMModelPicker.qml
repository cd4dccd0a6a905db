pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

/// A chip for each 3D model, and one that imports another. A model's file may also be dropped here.
SettingsColumn {
    spacing: 6

    AvatarModelPage { id: page }

    DropArea {
        id: zone

        width: parent.width
        height: chips.height
        onEntered: drag => drag.accepted = drag.hasUrls
        onDropped: drop => {
            if (page.handleDrop(drop.urls))
                drop.accept(Qt.CopyAction)
        }

        InnerBorder {
            visible: zone.containsDrag
            radius: 7
            lineColor: Qt.alpha(IslandPalette.green, 0.8)
            lineWidth: 1.5
        }

        Flow {
            id: chips

            width: parent.width
            padding: 4
            spacing: 6

            Repeater {
                model: page.models.length

                SettingsTextButton {
                    id: chip

                    required property int index
                    readonly property string modelId: page.models[index]?.id ?? ""
                    readonly property bool isImported: page.isImported(modelId)
                    readonly property bool isSelected: modelId === App.companion.avatarModel

                    objectName: "model-" + modelId
                    text: page.models[index]?.title ?? ""
                    help: isImported ? "Imported VRM. Right-click to remove." : text
                    size: 11
                    color: isSelected ? IslandPalette.ink : IslandPalette.textMuted
                    fill: isSelected ? Qt.alpha(IslandPalette.green, 0.28) : IslandPalette.white(0.04)
                    radius: 5
                    hoverLight: 0.07
                    horizontalPadding: 10
                    spokenRole: Accessible.RadioButton
                    Accessible.name: isImported ? text + ", imported model" : text
                    spokenChecked: isSelected
                    onClicked: App.companion.applyAvatarModel(modelId)

                    ContextMenuArea {
                        enabled: chip.isImported
                        menu: ContextMenu {
                            ContextMenuItem {
                                objectName: "removeModel"
                                text: "Remove " + chip.text
                                onTriggered: page.remove(chip.modelId)
                            }
                        }
                    }
                }
            }

            SettingsTextButton {
                enabled: !App.companion.customAvatarImporting
                symbol: enabled ? "plus" : "hourglass"
                text: enabled ? "Import VRM…" : "Importing…"
                help: "Choose a .vrm file, or drop one on this row"
                size: 11
                symbolSize: 9
                color: IslandPalette.textMuted
                borderColor: IslandPalette.faded(IslandPalette.faintInk, 0.5)
                borderWidth: 1
                radius: 5
                horizontalPadding: 10
                Accessible.name: "Import VRM model"
                onClicked: page.pickFile()
            }
        }
    }

    SettingsColumn {
        topPadding: 2
        spacing: 4

        SettingsLabel {
            text: "Avatar credits"
            weight: Font.Bold
        }

        Repeater {
            model: page.credits.length

            SettingsColumn {
                id: credit

                required property int index

                spacing: 1

                SettingsLabel { text: page.credits[credit.index].title }
                SettingsNote { text: page.credits[credit.index].detail }
            }
        }
    }

    SettingsLabel { text: App.companion.customAvatarImportMessage ?? "" }
}
