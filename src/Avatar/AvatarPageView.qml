import QtQuick
import QtWebEngine

/// The web view of one slot. A file that names this type loads the whole engine: only `WebEngineHost` makes it.
WebEngineView {
    id: view

    property bool isRendererDead: false

    signal finished
    signal drewFace
    signal failed(description: string)
    signal terminated
    signal cannotDraw

    function open(address: string) {
        isRendererDead = false
        if (url.toString() === address) // qmllint disable
            reload()
        else
            url = address
    }
    function openHtml(html: string) { loadHtml(html) }
    function evaluate(script: string) { runJavaScript(script) }
    /// Hides the engine's own item inside the view along with the view. Otherwise the end of a hidden view's renderer
    /// would crash the whole program.
    function hideParts() {
        for (let i = 0; i < children.length; ++i)
            children[i].visible = visible
    }

    objectName: "avatarPage"
    Accessible.ignored: true // a screen reader would find a nameless document that claims to have the keys
    backgroundColor: "transparent"
    enabled: false // takes neither pointer nor keys
    activeFocusOnPress: false
    settings.errorPageEnabled: false
    settings.focusOnNavigationEnabled: false

    Component.onCompleted: userScripts.collection = [{ // qmllint disable
        name: "suspended",
        sourceCode: "window.__brillhavenSuspended = true;",
        injectionPoint: WebEngineScript.DocumentCreation,
        worldId: WebEngineScript.MainWorld
    }]

    onVisibleChanged: hideParts()
    onChildrenChanged: hideParts()
    onLoadingChanged: load => {
        if (load.status === WebEngineView.LoadSucceededStatus) {
            // A new renderer starts out white.
            backgroundColor = "#01000000"
            backgroundColor = "transparent"
            finished()
        } else if (load.status === WebEngineView.LoadFailedStatus && !isRendererDead) {
            failed(load.errorString)
        }
    }
    onRenderProcessTerminated: {
        isRendererDead = true
        // Called later, so that it comes behind the failure of a load that the end has cut off.
        Qt.callLater(view.terminated) // qmllint disable
    }
    // The page tells everything by its title, as it has no other way.
    onTitleChanged: {
        if (title === "no-webgl")
            cannotDraw()
        else if (title === "no-model")
            failed("the model can't be shown")
        else if (title.startsWith("showing "))
            drewFace()
    }
    onJavaScriptConsoleMessage: {} // without a handler it all goes to standard error
}
