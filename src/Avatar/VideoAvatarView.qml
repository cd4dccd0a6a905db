import QtQuick
import QtMultimedia
import Brillhaven

/// Loops the clip of the assistant's status, over the still picture. Its imports are heavy: only a `Loader` should name
/// this file.
Item {
    id: view

    property alias status: clips.status
    property bool compact: false
    readonly property real radius: compact ? width / 2 : 12
    readonly property bool mayPlay: visible && Window.window !== null && Window.window.visible && !ReducedMotion.isOn
    property bool hasFrame: false

    function follow() {
        if (mayPlay && String(player.source) !== "")
            player.play()
        else if (player.playbackState === MediaPlayer.PlayingState)
            player.pause() // not stop(), after which a thread of the player would spin
    }

    function followSoon() {
        Qt.callLater(follow) // qmllint disable
    }

    onMayPlayChanged: follow()

    VideoAvatarClips {
        id: clips

        prefersAudio: !view.compact
    }

    MediaPlayer {
        id: player

        source: clips.clip
        videoOutput: output
        audioOutput: sound.item as AudioOutput
        onSourceChanged: {
            view.hasFrame = false
            view.followSoon()
        }
        onPositionChanged: if (player.position > 0) view.hasFrame = true // qmllint disable
        onErrorOccurred: view.hasFrame = false
        // The player ignores `loops`.
        onMediaStatusChanged: if (mediaStatus === MediaPlayer.EndOfMedia && clips.reachedEnd()) view.followSoon()
    }

    // With an output, even a muted one, a clip with sound crashes where there is no device.
    Loader {
        id: sound

        active: clips.isHeard && (devices.item as MediaDevices)?.audioOutputs.length > 0
        sourceComponent: AudioOutput {}
    }

    Loader {
        id: devices

        active: clips.isHeard
        sourceComponent: MediaDevices {}
    }

    AvatarStill {
        objectName: "still"
        anchors.fill: parent
        radius: view.radius
        visible: !video.visible
    }

    VideoOutput {
        id: output

        anchors.fill: parent
        fillMode: VideoOutput.PreserveAspectCrop
        visible: false
        layer.enabled: true
        layer.smooth: true
        layer.textureSize: Qt.size(2 * width, 2 * height) // qmllint disable
    }

    ShapeMask {
        id: video

        anchors.fill: parent
        visible: view.hasFrame && GraphicsInfo.api !== GraphicsInfo.Software
        source: output
        maskSource: Rectangle {
            width: view.width
            height: view.height
            radius: view.radius
        }
    }
}
