import QtQuick
import Brillhaven

SettingsColumn {
    component Topic: Item {
        id: topic

        required property string number
        required property string title
        required property string detail

        width: parent.width
        height: words.height + 40

        SetupHairline {}

        SetupCaption {
            id: numeral

            y: 23
            text: topic.number
            size: 11
            weight: Font.Normal
            color: SetupPalette.accentLive
        }

        Column {
            id: words

            x: Math.ceil(numeral.width) + 18
            y: 20
            width: topic.width - x
            spacing: 6

            SetupText {
                text: topic.title
                size: 16
                weight: Font.Medium
            }

            SetupNote {
                text: topic.detail
                size: 13
                lineHeight: 19
                lineHeightMode: Text.FixedHeight
            }
        }
    }

    spacing: 0

    Topic { number: "01"; title: "Your voice"; detail: "Hold a key to dictate into your apps, or speak to your companion." }
    Topic { number: "02"; title: "Your sessions"; detail: "Find an existing agent session and return to its window." }
    Topic { number: "03"; title: "Your tools"; detail: "Choose where agents open and which brain answers in Chat." }

    SetupNote {
        topPadding: 16
        text: "You will check your microphone and your configuration. Voice models may need a download. "
              + "Everything here can be changed later."
        color: SetupPalette.textMuted
        lineHeight: 18
        lineHeightMode: Text.FixedHeight
    }
}
