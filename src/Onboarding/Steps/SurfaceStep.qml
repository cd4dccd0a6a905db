pragma ComponentBehavior: Bound

import QtQuick
import Brillhaven

SettingsColumn {
    spacing: 16

    SurfaceStepPage { id: page }

    SetupNote {
        text: page.detectedLine
        color: SetupPalette.textMuted
    }

    SettingsColumn {
        spacing: 8

        SetupCaption {
            text: "Where should agents run?"
            weight: Font.DemiBold
            color: SetupPalette.textFaint
        }

        Repeater {
            model: page.surfaces

            ChoiceCard {
                required property settingsChoice modelData

                objectName: "surface-" + modelData.id
                text: modelData.title
                detail: modelData.detail
                isOn: modelData.id === page.surface
                onClicked: page.selectSurface(modelData.id)
            }
        }
    }

    SettingsColumn {
        topPadding: 2

        SetupHairline {}

        SurfacePicker {
            visible: page.offersEditors
            title: "Preferred IDE"
            options: page.editors
            value: page.editor
            onSelected: id => page.selectEditor(id)
        }

        SurfacePicker {
            visible: page.offersTerminals
            title: "Preferred TUI"
            options: page.terminals
            value: page.terminal
            onSelected: id => page.selectTerminal(id)
        }
    }
}
