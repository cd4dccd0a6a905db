pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brillhaven

/// The question of a tool call that waits, with its answers in rows of three. Hidden while there is none.
ChatCard {
    id: card

    readonly property var prompt: App.chat.chatInlinePrompt
    readonly property var actions: Array.from(prompt?.style === ChatInlinePrompt.Style.Tools ? prompt.actions : [])

    objectName: "inlinePromptCard"
    visible: prompt?.style === ChatInlinePrompt.Style.Tools
    spacing: 8
    fill: IslandPalette.cardFill
    tint: Qt.alpha(IslandPalette.amber, 0.14)
    borderColor: Qt.alpha(IslandPalette.amber, 0.4)
    Accessible.name: title.text + " " + (prompt?.detail ?? "")

    RowLayout {
        width: card.contentWidth
        spacing: 6

        Symbol {
            name: "hand.raised.fill"
            color: IslandPalette.amber
        }

        IslandText {
            id: title

            Layout.fillWidth: true
            text: card.prompt?.title ?? ""
            horizontalAlignment: Text.AlignLeft
            maximumLineCount: 1
            weight: Font.Bold
        }
    }

    IslandText {
        width: card.contentWidth
        text: card.prompt?.detail ?? ""
        horizontalAlignment: Text.AlignLeft
        wrapMode: Text.Wrap
        size: 10
        color: IslandPalette.cardSecondaryInk
    }

    Repeater {
        model: Math.ceil(card.actions.length / 3)

        Flow {
            id: row

            required property int index

            width: card.contentWidth
            spacing: 6

            Repeater {
                model: Math.min(3, Math.max(0, card.actions.length - 3 * row.index))

                CapsuleButton {
                    required property int index
                    readonly property var answer: card.actions[3 * row.index + index]

                    objectName: answer?.id ?? ""
                    width: Math.min(implicitWidth, row.width)
                    text: answer?.title ?? ""
                    size: 10
                    color: answer?.primary ? IslandPalette.deepInk : IslandPalette.ink
                    fill: answer?.primary ? IslandPalette.green : IslandPalette.white(0.1)
                    help: text + " — " + title.text
                    onClicked: App.chat.handleChatInlineAction(answer)
                }
            }
        }
    }
}
