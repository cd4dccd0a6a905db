import QtQuick
import Brillhaven

/// The island's portrait with its present framing. Its page runs only while enough of it is in sight.
Rectangle {
    id: preview

    readonly property bool isOnScreen: {
        let top = 0
        let viewport = preview as Item
        for (; viewport && viewport.objectName !== "settingsScroll"; viewport = viewport.parent)
            top += viewport.y
        return viewport !== null && Math.min(top + height, viewport.height) - Math.max(top, 0) >= 0.3 * height
    }
    readonly property bool mounted: visible && isOnScreen && App.companion.hasViews && App.island.showSettings
                                    && App.island.surface === IslandState.IslandSurface.Expanded

    objectName: "framingPreview"
    width: 148
    height: 158
    radius: 10
    color: IslandPalette.white(0.04)
    Accessible.role: Accessible.Graphic
    Accessible.name: "Live preview of the island portrait"

    Symbol {
        anchors.centerIn: parent
        visible: !preview.mounted
        name: "person.crop.square"
        size: 22
        color: IslandPalette.faintInk
    }

    Loader {
        anchors.fill: parent
        active: preview.mounted
        sourceComponent: Item {
            AvatarWebView {
                id: web

                anchors.fill: parent
                opacity: needsStill ? 0 : 1
                slot: AvatarSlots.AvatarSlot.Settings // qmllint disable unqualified
                intern: App.companion.avatarModel
                anim: "idle_loop"
                zoom: App.companion.avatarZoom
                offsetX: App.companion.avatarOffsetX
                offsetY: App.companion.avatarOffsetY
                yaw: App.companion.avatarYaw
                pitch: App.companion.avatarPitch
                roll: App.companion.avatarRoll
            }

            AvatarStill {
                anchors.fill: parent
                visible: web.needsStill
                name: web.stillModel + "-portrait"
            }
        }
    }
}
