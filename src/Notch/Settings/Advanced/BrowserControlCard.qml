import QtQuick
import Brillhaven

SettingsCard {
    title: "Browser control (Beta)"

    SettingsNote {
        text: "Lets the HUD companion click and type in real Chrome/Chromium tabs after you accept terms."

        BrowserControlPage {
            id: page

            onTermsNeeded: terms.open()
        }
        BrowserTermsSheet {
            id: terms

            body: page.termsBody
            onAccepted: page.acceptTerms()
        }
    }
    SettingsStatusRow {
        dotColor: page.isReady ? IslandPalette.accentLive : IslandPalette.accentWarn
        text: page.statusLine
        maximumLineCount: 3
    }
    SettingsSwitch {
        visible: page.isAccepted
        text: "Enabled"
        isOn: page.isAccepted
        onSwitched: isOn => page.switchEnabled(isOn)
    }
    SettingsButtonRow {
        SettingsTextButton {
            visible: page.isAccepted
            text: "Recheck CLI"
            onClicked: page.recheck()
        }
        SettingsCapsuleButton {
            visible: !page.isAccepted
            text: "Enable… accept terms"
            onClicked: terms.open()
        }
    }
    SettingsNote { text: "Requires Chrome remote debugging · not Firefox · destructive actions need confirm" }
}
