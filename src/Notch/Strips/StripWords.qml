import QtQuick
import QtQuick.Layouts
import Brillhaven

/// A strip's title with smaller words below. If they are cut, their help shows the whole text.
ColumnLayout {
    id: words

    required property string title
    required property string detail
    property real titleSize: 11
    property int titleWeight: Font.Bold
    property int detailLines: 1

    spacing: 2

    IslandText {
        id: titleText

        Layout.fillWidth: true
        text: words.title
        size: words.titleSize
        weight: words.titleWeight
        maximumLineCount: 1
        horizontalAlignment: Text.AlignLeft

        HelpTip { text: titleText.truncated ? words.title : "" }
    }

    IslandText {
        id: detailText

        Layout.fillWidth: true
        visible: text !== ""
        text: words.detail
        size: 9
        color: IslandPalette.secondaryInk
        wrapMode: words.detailLines > 1 ? Text.Wrap : Text.NoWrap
        elide: words.detailLines > 1 ? Text.ElideRight : Text.ElideMiddle
        maximumLineCount: words.detailLines
        horizontalAlignment: Text.AlignLeft

        HelpTip { text: detailText.truncated ? words.detail : "" }
    }
}
