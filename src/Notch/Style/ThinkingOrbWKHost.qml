import QtQuick
import QtWebEngine
import Brillhaven

/// The orb as a transparent web page. A file that names this type loads the whole web engine: make it with
/// `WebEngineHost`, when it is needed. No window shows it: the orb that the user sees is drawn.
WebEngineView {
    property bool pageReady: false
    /// Runs once, when the page is ready.
    property string pendingJS

    url: ThinkingOrbPage.locate()
    backgroundColor: "transparent"
    enabled: false // takes no gesture, so nothing zooms or navigates
    opacity: pageReady ? 1 : 0
    // The engine can't limit a page to its folder, so the orb's page is one file and reads no other.
    settings.localContentCanAccessFileUrls: false

    onLoadingChanged: load => {
        if (load.status !== WebEngineView.LoadSucceededStatus)
            return
        pageReady = true
        if (pendingJS !== "")
            runJavaScript(pendingJS)
        pendingJS = ""
    }
}
