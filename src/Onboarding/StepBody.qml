import QtQuick
import Brillhaven

/// The view of a step, made anew each time the step is entered.
Loader {
    required property string step
    /// Whether the step shows news at its end, which a small screen must scroll to.
    readonly property bool endsInNews: (item as BrainStep)?.endsInNews ?? false

    width: parent?.width ?? 0
    sourceComponent: ({welcome, scan, defaultChoice, keys, permissions, microphone, accessibility,
                       voiceEngine, voiceSamples, tutorial, surface, brain, spawn, done})[step] ?? null

    Component { id: welcome; WelcomeStep {} }
    Component { id: scan; ScanStep {} }
    Component { id: defaultChoice; DefaultChoiceStep {} }
    Component { id: keys; KeysStep {} }
    Component { id: permissions; PermissionsStep {} }
    Component { id: voiceEngine; VoiceEngineStep {} }
    Component { id: voiceSamples; VoiceSamplesStep {} }
    Component { id: tutorial; TutorialStep {} }
    Component { id: surface; SurfaceStep {} }
    Component { id: brain; BrainStep {} }
    Component { id: spawn; SpawnStep {} }
    Component { id: done; DoneStep {} }

    Component {
        id: microphone

        PermissionGrantStep {
            title: "Microphone"
            detail: "Talk and Type capture."
            ok: page.hasMicrophone
            isAbsent: page.lacksMicrophone
            onGrant: page.grantMicrophone()
        }
    }

    Component {
        id: accessibility

        PermissionGrantStep {
            title: "Accessibility"
            detail: "Window actions, and text at the cursor."
            ok: page.isAccessibilityOn
            isRequired: false
            onGrant: page.grantAccessibility()
        }
    }
}
