// qmllint disable unqualified
import QtQuick
import Brillhaven

/// The user's mascot, showing what the assistant does.
MascotView {
    property bool mayAnimate: true

    objectName: "mascot"
    appearance: App.companion.mascotAppearance
    status: App.talk.status
    animates: mayAnimate && (lookRole !== CompanionLookPolicy.Anchor.Island
                             || App.island.surface === IslandState.IslandSurface.Expanded && App.companion.showCompanionPortrait)
    Accessible.role: Accessible.Graphic
    Accessible.name: App.companion.companionName + ", " + statusName
}
