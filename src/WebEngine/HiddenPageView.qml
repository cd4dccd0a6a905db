import QtQuick
import QtWebEngine

/// A file that names this type loads the whole engine: only `WebEngineHost` makes it.
WebEngineView {
    id: view

    signal loaded
    signal ended(text: string)

    function open(address: url) {
        profile.httpUserAgent = "Mozilla/5.0 (Macintosh; Intel Mac OS X 14_0) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.0 Safari/605.1.15"
        url = address
    }
    function read() {
        const outOfThePagesReach = WebEngineScript.ApplicationWorld // qmllint disable unqualified
        runJavaScript("document.body ? document.body.innerText.slice(0, 500000) : ''", outOfThePagesReach,
                      text => view.ended(typeof text === "string" ? text : ""))
    }

    width: 1280
    height: 900
    enabled: false
    audioMuted: true
    settings.errorPageEnabled: false
    settings.focusOnNavigationEnabled: false
    settings.unknownUrlSchemePolicy: WebEngineSettings.DisallowUnknownUrlSchemes

    onLoadingChanged: load => {
        if (load.status === WebEngineView.LoadSucceededStatus)
            loaded()
        else if (load.status === WebEngineView.LoadFailedStatus)
            ended("")
    }
    onRenderProcessTerminated: ended("")
    onJavaScriptDialogRequested: request => {
        request.accepted = true
        request.dialogReject()
    }
    onAuthenticationDialogRequested: request => {
        request.accepted = true
        request.dialogReject()
    }
    onJavaScriptConsoleMessage: {} // without a handler the page's messages go to standard error
}
