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
    /// The engine takes the whole program with it when the renderer of a hidden view ends, unless its own item in there
    /// is hidden by itself.
    function hideParts() {
        for (let i = 0; i < children.length; ++i)
            children[i].visible = visible
    }

    objectName: "avatarPage"
    Accessible.ignored: true // a document without a name, which claims to have the keys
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
        // After the failure of a load that it cut off.
        Qt.callLater(view.terminated) // qmllint disable
    }
    // The page has no other way to speak.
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
