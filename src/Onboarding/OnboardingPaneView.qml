import QtQuick
import Brillhaven

/// The content of the setup's window.
Rectangle {
    id: pane

    /// Empty while the setup is closed, so that no step goes on working.
    readonly property string step: frame.isPresented ? frame.step : ""

    color: SetupPalette.panelFill
    focus: true
    onStepChanged: {
        scroll.scrollTo(0)
        heading.takeKeys()
    }

    // Return goes on, unless a button or field has taken the key.
    Keys.onPressed: event => {
        event.accepted = event.key === Qt.Key_Return || event.key === Qt.Key_Enter
        if (event.accepted && !event.isAutoRepeat)
            frame.primaryAction()
    }

    SetupFramePage { id: frame }

    // Takes the focus back when its control is hidden or disabled.
    Timer {
        readonly property Item holder: pane.Window.activeFocusItem

        interval: 1
        running: holder !== null && (holder === pane.Window.contentItem || !holder.visible)
        onTriggered: heading.takeKeys()
    }

    SetupScroll {
        id: scroll

        x: rail.width + 33
        y: 32
        width: pane.width - x - 32
        height: footer.y - 16 - y
        followsEnd: body.endsInNews

        SettingsColumn {
            spacing: 28
            bottomPadding: 24

            SettingsColumn {
                spacing: 14

                SetupCaption {
                    text: frame.progressLine
                    weight: Font.Normal
                    font.letterSpacing: 1
                    color: SetupPalette.accentLive
                }

                SetupNote {
                    id: heading

                    /// Focuses the heading, so that a screen reader begins each step with it.
                    function takeKeys() {
                        pane.forceActiveFocus()
                        forceActiveFocus()
                    }

                    text: frame.title
                    size: 34
                    font.letterSpacing: -1.2
                    color: SetupPalette.textPrimary
                    Accessible.role: Accessible.Heading
                    Accessible.focusable: true
                    Accessible.description: frame.progressLine + " " + frame.subtitle
                }

                SetupNote {
                    text: frame.subtitle
                    size: 13
                    lineHeight: 18
                    lineHeightMode: Text.FixedHeight
                }
            }

            StepBody {
                id: body

                step: pane.step
            }
        }
    }

    SetupFooter {
        id: footer

        x: scroll.x
        y: pane.height - 32 - height
        width: scroll.width
        frame: frame
    }

    // Declared last, so that the Tab key comes to the step first.
    NavigationRail {
        id: rail

        height: pane.height
        frame: frame
    }
}
