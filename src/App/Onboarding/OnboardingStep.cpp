/*
 * Holds the wording of each setup page and the two orders in which pages are walked. The text
 * getters look up a step's row in one constant table and copy the wanted field into a QString,
 * while the rail's label comes from the enum's own case list instead. The paths are plain lists of
 * steps, so a page can have texts without being on either path, as Scan and Keys do.
 */
#include "App/Onboarding/OnboardingStep.h"

using enum OnboardingStep;

namespace {

// Rows are filled by position, so the order of these fields must match the table.
struct Texts
{
    OnboardingStep step;
    QStringView title, subtitle;
    // Stands in for rows that give only a step, a title and a subtitle, such as Welcome.
    QStringView proceedExplanation = u"Complete this step to continue.";
};

// Rows are found by their step and not by their position, so they may be reordered freely.
constexpr Texts table[] = {
    {Welcome, u"Keep your tools.\nMake yourself at home.",
     u"Your agents. Your voice. Right at the top of your screen. Set up the essentials without replacing the apps you already use."},
    {Scan, u"Shortcuts", u"Check which apps may already use your Talk or Type shortcuts."},
    {DefaultChoice, u"Make room for your voice.",
     u"Choose whether Brillhaven or another dictation app should use the shared shortcuts.",
     u"Choose which app should own your Type and Talk shortcuts."},
    {Keys, u"Your Talk and Type keys", u"Review the shortcuts selected for Talk and Type."},
    {Permissions, u"Let Brillhaven listen and type.",
     u"Microphone captures your voice. Accessibility lets Brillhaven read and press other programs' controls.",
     u"Check the microphone, then continue."},
    {VoiceEngine, u"Choose how speech becomes text.", u"Use System Speech, or download a local model."},
    {VoiceSamples, u"Save a few voice samples.", u"Optional samples for personal lexicon bias — not model fine-tuning.",
     u"Finish saving your voice samples, or choose Skip samples."},
    {Tutorial, u"Try the essentials", u"Try dictation, speech recognition, and finding your sessions.",
     u"Complete the remaining tutorial drills, or choose Skip tutorial."},
    {Surface, u"Keep working where you work.", u"Choose an editor, a terminal, or both.",
     u"Choose where your agents should run: IDE, terminal, or both."},
    {Brain, u"Choose who answers.", u"Use an existing account for Chat.",
     u"Select Check & use to save this brain's configuration."},
    {Spawn, u"Check the handoff.", u"Open your coding app for a launch check.",
     u"Check the output in the app you opened, then select I checked the output."},
    {Done, u"Back to your work.", u"Select Finish setup to save your choices. Then try a real conversation in Chat."},
    {Microphone, u"Check the microphone.", u"Talk and Type need the mic."},
    {SpeechRecognition, u"Allow Speech Recognition.",
     u"Optional for local engines, required if you use System Speech."},
    {Accessibility, u"Switch on Accessibility.",
     u"Reading and pressing other programs' controls needs Accessibility. Next switches it on; programs that already run notice it when restarted."},
};

} // namespace

// The result of the search is dereferenced without a check, so each enumerator needs a row here.
// Whoever adds a step must add its texts too.
static const Texts &textsOf(OnboardingStep step)
{
    return *std::ranges::find(table, step, &Texts::step);
}

QString OnboardingSteps::crumbTitle(OnboardingStep step)
{
    return Cases::label(step);
}

QString OnboardingSteps::title(OnboardingStep step)
{
    return textsOf(step).title.toString();
}

QString OnboardingSteps::subtitle(OnboardingStep step)
{
    return textsOf(step).subtitle.toString();
}

QString OnboardingSteps::proceedExplanation(OnboardingStep step)
{
    return textsOf(step).proceedExplanation.toString();
}

// The list is built on the first call and lives until the program ends, so callers may keep the
// reference. Its steps also occur in the full path, in the same order.
const QList<OnboardingStep> &OnboardingSurface::defaultPath()
{
    static const QList path{Microphone, Accessibility, Brain, Done};
    return path;
}

const QList<OnboardingStep> &OnboardingSurface::fullPath()
{
    static const QList path{Welcome,  DefaultChoice, Microphone, Accessibility, VoiceEngine, VoiceSamples,
                            Tutorial, Surface,       Brain,      Spawn,         Done};
    return path;
}
