import QtQuick
import Brillhaven

SettingsColumn {
    id: step

    spacing: 12

    TutorialStepPage { id: page }

    // Moves the rest of the step below the open island.
    Item {
        id: gap

        readonly property real end: page.islandBottom

        function fit() {
            let view = step.parent
            while (view && !(view as Flickable))
                view = view.parent
            if (view)
                (view as Flickable).contentY = 0
            height = Math.max(0, end - step.mapToGlobal(0, 0).y)
        }

        width: 1
        visible: height > 0
        onEndChanged: fitting.start()

        Timer {
            id: fitting

            interval: 1 // milliseconds, by which the step has its place
            onTriggered: gap.fit()
        }
    }

    DrillField {
        visible: page.drill === "typePaste"
        fieldName: "wizard-type-paste-field"
        keyLabel: page.typeLabel
        phrase: "“Remind me to call Mom Friday afternoon”"
        value: page.typePasteText
        onEdited: text => page.editTypePasteText(text)

        SetupNote {
            text: "The drill completes itself when the phrase lands in the field."
            color: SetupPalette.textFaint
        }
    }

    SetupCard {
        visible: page.drill === "talkConfirm"
        padding: 10

        DrillField {
            fieldName: "wizard-talk-field"
            keyLabel: page.talkLabel
            phrase: page.greeting
            value: page.talkText
            onEdited: text => page.editTalkText(text)
        }
    }

    SessionsDrillCard { visible: page.drill === "sessions" }

    SetupCard {
        padding: 14
        spacing: 8

        Item {
            width: parent.width
            height: chip.height

            SetupLabel {
                anchors.verticalCenter: parent.verticalCenter
                width: chip.x - 8
                symbol: "circle.inset.filled"
                symbolColor: SetupPalette.accentInfo
                text: page.title
                size: 13
                color: SetupPalette.textPrimary
            }

            KeyChip {
                id: chip

                anchors.right: parent.right
                text: page.keyChip
            }
        }

        SetupNote { text: page.instruction }

        SetupButton {
            objectName: "didIt"
            text: page.completionTitle
            verticalPadding: 5
            onClicked: page.markDrillComplete()
        }
    }

    SetupCaption {
        text: page.counterLine
        color: SetupPalette.textFaint
    }
}
