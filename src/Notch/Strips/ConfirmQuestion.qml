import QtQuick
import QtQuick.Layouts
import Brillhaven

/// A question before an action: what will be done, with exactly which text, and the buttons for Yes and No.
ColumnLayout {
    id: question

    required property var card
    property real textScale: Typography.scale
    property real highest: 160

    readonly property string cardID: card?.id ?? ""
    readonly property string title: card?.question ?? ""

    signal answered(bool accept, string cardID)
    signal lessOften()

    spacing: 6
    Accessible.role: Accessible.Grouping
    Accessible.name: title + " " + (card?.detail ?? "").slice(0, 4000)

    RowLayout {
        spacing: 8

        Symbol {
            name: question.card?.kind === IslandConfirm.Kind.Mail ? "envelope.badge.fill" : "hand.raised.fill"
            size: 12
            textScale: question.textScale
            color: IslandPalette.amber
        }

        IslandText {
            Layout.fillWidth: true
            text: question.title
            size: 12
            textScale: question.textScale
            weight: Font.Bold
            wrapMode: Text.Wrap
            maximumLineCount: 2
        }

        ChoiceButtons {
            cardID: question.cardID
            // true without a card: a button that is about to vanish must not lose the focus first
            takesYes: question.card?.takesYes ?? true
            yesHelp: "Yes, do this once"
            noHelp: "No, don't do it"
            onAnswered: (yes, cardID) => question.answered(yes, cardID)
        }
    }

    PastePreview {
        id: preview

        Layout.fillWidth: true
        visible: text !== ""
        name: "What it is about"
        highest: question.highest
        textScale: question.textScale
        cardID: question.cardID
        text: question.card?.detail ?? ""
    }

    // No `RowLayout`: if its size stays the same, Qt 6.4 puts a button that becomes visible at the left.
    Item {
        Layout.fillWidth: true
        implicitHeight: Math.max(footnote.implicitHeight, lessOften.visible ? lessOften.implicitHeight : 0)

        IslandText {
            id: footnote

            objectName: "confirmFootnote"
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width - (lessOften.visible ? lessOften.width + 8 : 0)
            text: (preview.hasMore ? "scroll for the rest · " : "") + StatusStripsModel.confirmFootnote
            size: 9
            textScale: question.textScale
            color: IslandPalette.secondaryInk
        }

        TextButton {
            id: lessOften

            objectName: "askLessOften"
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            visible: question.card?.isByStrictPosture ?? false
            text: "Ask less often"
            help: "From now on, ask only before what could do harm. This question stays."
            size: 9
            textScale: question.textScale
            color: IslandPalette.secondaryInk
            onClicked: question.lessOften()
        }
    }

    Timer {
        interval: 1000
        repeat: true
        triggeredOnStart: true
        running: question.visible && question.cardID !== ""
        onTriggered: StatusStripsModel.readClock()
    }
}
