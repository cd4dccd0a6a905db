import QtQuick
import Brillhaven

SettingsColumn {
    component NamedPicker: SettingsPicker {
        id: picker

        required property string name

        x: 52
        width: parent.width - x
        objectName: "mascot" + name
        Accessible.name: name

        SettingsText {
            x: -52
            anchors.verticalCenter: parent.verticalCenter
            text: picker.name // qmllint disable unqualified
            weight: Font.DemiBold
            Accessible.ignored: true
        }
    }

    MascotEditorPage { id: page }

    MascotView {
        width: parent.width
        height: 112
        appearance: App.companion.mascotAppearance
        Accessible.role: Accessible.Graphic
        Accessible.name: page.previewLabel
    }

    NamedPicker { name: "Shape"; items: page.shapes; selectedId: page.shape; onSelected: id => page.selectShape(id) }
    NamedPicker { name: "Eyes"; items: page.expressions; selectedId: page.expression; onSelected: id => page.selectExpression(id) }

    NamedPicker {
        name: "Color"
        items: page.colors
        sections: page.colorSections
        selectedId: page.color
        onSelected: id => page.selectColor(id)
    }

    SettingsSwitch {
        text: "Show mouth"
        isOn: App.companion.mascotAppearance.showsMouth
        onSwitched: isOn => page.setShowsMouth(isOn)
    }

    SettingsSwitch {
        text: "Animate and follow cursor"
        isOn: App.companion.mascotAppearance.animationEnabled
        onSwitched: isOn => page.setAnimationEnabled(isOn)
    }

    SettingsButtonRow {
        spacing: 8

        SettingsBorderedButton {
            text: "Surprise me"
            onClicked: page.surprise()
        }

        SettingsBorderedButton {
            text: "Reset look"
            help: "Reset shape, eyes, color, mouth, and motion to defaults"
            onClicked: page.reset()
        }
    }
}
