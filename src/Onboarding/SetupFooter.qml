import QtQuick
import Brillhaven

/// The buttons to go back, to skip and to go on, and the reason if the user can't go on yet.
Column {
    id: footer

    required property SetupFramePage frame

    spacing: 12

    SetupHairline {}

    SetupNote {
        text: footer.frame.canProceed ? "" : footer.frame.proceedExplanation
        Accessible.name: "Next unavailable. " + text
    }

    Item {
        width: footer.width
        height: 40

        SetupTextButton {
            objectName: "back"
            anchors.verticalCenter: parent.verticalCenter
            visible: footer.frame.offersBack
            text: "Back"
            weight: Font.Medium
            color: SetupPalette.textMuted
            horizontalPadding: 10
            verticalPadding: 7
            onClicked: footer.frame.back()
        }

        Row {
            anchors.right: parent.right
            spacing: 10

            SetupTextButton {
                objectName: "skipStep"
                anchors.verticalCenter: parent.verticalCenter
                visible: text !== ""
                text: footer.frame.skipStepTitle
                weight: Font.Medium
                color: SetupPalette.textSecondary
                onClicked: footer.frame.skipStep()
            }

            SetupTextButton {
                anchors.verticalCenter: parent.verticalCenter
                visible: !footer.frame.isLastStep
                text: "Later"
                weight: Font.Medium
                color: SetupPalette.textFaint
                onClicked: footer.frame.skipAll()
            }

            PlainButton {
                id: primary

                objectName: "primary"
                width: Math.max(96, Math.ceil(label.width) + 32)
                height: 40
                enabled: footer.frame.canProceed
                opacity: !enabled ? 0.55 : down ? 0.75 : 1
                text: footer.frame.primaryTitle
                radius: 2
                fill: SetupPalette.textPrimary
                Accessible.defaultButton: true
                onClicked: footer.frame.primaryAction()

                Row {
                    id: label

                    anchors.centerIn: parent
                    spacing: 6

                    SetupText {
                        anchors.verticalCenter: parent.verticalCenter
                        text: primary.text
                        weight: Font.Bold
                        color: SetupPalette.buttonInk
                        Accessible.ignored: true
                    }

                    Symbol {
                        visible: !footer.frame.isLastStep
                        name: "arrow.right"
                        size: 12
                        textScale: 1
                        color: SetupPalette.buttonInk
                    }
                }
            }
        }
    }
}
