import QtQuick
import Brillhaven

/// What the assistant is doing, or a phrase that says it is doing something.
ShimmerText {
    id: label

    required property string statusHint
    property int phraseIndex: 0
    property bool rotatesPhrases: false

    function begin() {
        phraseIndex = 0
        rotatesPhrases = ChatFeed.rotatesPhrases(statusHint)
    }

    objectName: "thinkingLabel"
    text: ChatFeed.thinkingText(statusHint, phraseIndex)
    font: Qt.font({family: Typography.family, pixelSize: Math.round(12 * Typography.scale), weight: Font.DemiBold})
    Accessible.role: Accessible.StaticText
    Accessible.name: text

    Component.onCompleted: begin()
    onVisibleChanged: begin()

    Timer {
        interval: 1100
        repeat: true
        running: label.visible && label.rotatesPhrases && !ReducedMotion.isOn
        onTriggered: label.phraseIndex++
    }
}
