#pragma once

#include "Platform/Cases.h"

/// A page of the first-run setup. Its label is shown in the rail at the side.
enum class OnboardingStep {
    Welcome,
    Scan,
    DefaultChoice,
    Keys,
    Permissions,
    VoiceEngine,
    VoiceSamples,
    Tutorial,
    Surface,
    Brain,
    Spawn,
    Done,
    Microphone,
    SpeechRecognition,
    Accessibility,
};
CASES(OnboardingStep, {Welcome, u"welcome", u"Overview"}, {Scan, u"scan", u"Scan"},
      {DefaultChoice, u"defaultChoice", u"Shortcuts"}, {Keys, u"keys", u"Keys"},
      {Permissions, u"permissions", u"Permissions"}, {VoiceEngine, u"voiceEngine", u"Transcription"},
      {VoiceSamples, u"voiceSamples", u"Voice samples"}, {Tutorial, u"tutorial", u"Try it"},
      {Surface, u"surface", u"Workspace"}, {Brain, u"brain", u"Brain"}, {Spawn, u"spawn", u"Launch check"},
      {Done, u"done", u"Finish"}, {Microphone, u"microphone", u"Microphone"},
      {SpeechRecognition, u"speechRecognition", u"Speech"}, {Accessibility, u"accessibility", u"Accessibility"})

namespace OnboardingSteps {

QString crumbTitle(OnboardingStep step);
QString title(OnboardingStep step);
QString subtitle(OnboardingStep step);
/// What the user must do before the step can be left.
QString proceedExplanation(OnboardingStep step);

} // namespace OnboardingSteps

/// The two ways through the setup.
namespace OnboardingSurface {

const QList<OnboardingStep> &defaultPath();
const QList<OnboardingStep> &fullPath();

} // namespace OnboardingSurface
