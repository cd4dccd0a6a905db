import QtQuick

/// Scrolls a view by equal steps as the mouse wheel turns. A Flickable gathers speed by itself: three notches would carry it
/// past whole cards.
WheelHandler {
    required property Flickable view

    function turn(angle: real) {
        const top = view.originY - view.topMargin
        const end = Math.max(top, view.originY + view.contentHeight + view.bottomMargin - view.height)
        view.cancelFlick()
        view.movementStarted()
        view.contentY = Math.round(Math.max(top, Math.min(end, view.contentY - 0.6 * angle)))
        view.movementEnded()
    }

    target: null
    acceptedDevices: PointerDevice.AllDevices
    onWheel: event => turn(event.angleDelta.y)
}
