import QtQuick
import Brillhaven

SettingsColumn {
    ToolsPage { id: page }

    SettingsTextButton {
        text: "Open Guardrails →"
        onClicked: SettingsUIState.selectTab("guardrails")
    }

    SettingsCard {
        title: "Verification agent"

        SettingsNote { text: "Independent judge after substantive work. Hunts false claims, bad sources, missing caveats." }
        SettingsSwitch {
            text: "Enable verification"
            isOn: page.verifies
            onSwitched: isOn => page.switchVerification(isOn)
        }
        SettingsSwitch {
            enabled: page.verifies
            text: "Auto after writes / coding"
            detail: "Also runs when you say “verify your answer”."
            isOn: page.verifiesUnasked
            onSwitched: isOn => page.switchUnasked(isOn)
        }
        SettingsChoiceList {
            items: page.judges
            selectedId: page.judge
            onSelected: id => page.selectJudge(id)
        }
        SettingsSwitch {
            enabled: page.verifies
            text: "Also verify light work (notes)"
            detail: "Notes get a skim judge. Coding always gets the full one."
            isOn: page.verifiesLightWork
            onSwitched: isOn => page.switchLightWork(isOn)
        }
    }

    ModulesSettingsTab {}
}
