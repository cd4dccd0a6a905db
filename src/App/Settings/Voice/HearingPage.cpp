/*
 * Shows and edits how spoken commands are interpreted and when long replies are digested. Nothing
 * is cached here: the getters read settings, hotkeys and talk state afresh, and the setters write
 * straight to the settings and then signal the change. Signals from the companion, talk state and
 * hotkeys cover changes made elsewhere.
 */
#include "App/Settings/Voice/HearingPage.h"

#include "App/AppState.h"
#include "App/Companion/CompanionState.h"
#include "App/Talk/TalkState.h"
#include "Settings/HotkeySettings.h"
#include "Settings/ToolSettings.h"
#include "Settings/VoiceSettings.h"

using namespace Qt::StringLiterals;
using namespace BrillhavenSettings;

// Bounds and step width of the word threshold, used by stepWordThreshold.
constexpr int fewestWords = 120;
constexpr int mostWords = 2000;
constexpr int wordsPerStep = 50;

HearingPage::HearingPage(AppState &app) : SettingsPage(app)
{
    follow(app.companion(), &CompanionState::companionNameChanged);
    follow(app.talk(), &TalkState::lastSaidDebugChanged);
    // The key labels are loaded anew on each read, so this signal is what tells the page to ask
    // for them again.
    follow(&HotkeyNotifications::shared(), &HotkeyNotifications::brillhavenHotkeysDidChange);
}

QString HearingPage::typeKey() const
{
    return loadHotkey(Hotkey::Type).label;
}

QString HearingPage::talkKey() const
{
    return loadHotkey(Hotkey::Talk).label;
}

QString HearingPage::talkKeyDetail() const
{
    return u"Talk to %1 using the selected Talk mode."_s.arg(m_app.companion()->companionName());
}

bool HearingPage::digestsLongReplies() const
{
    return autoDigestEnabled();
}

QString HearingPage::thresholdLine() const
{
    return u"Word threshold %1 · char %2"_s.arg(digestWordThreshold()).arg(digestCharThreshold());
}

QList<SettingsChoice> HearingPage::readModes() const
{
    return {{Cases::rawValue(DigestReadMode::SummaryFirst), u"Digest first"_s, u"Speak summary; full on request"_s},
            {Cases::rawValue(DigestReadMode::FullFirst), u"Full first"_s, u"Show full; digest below"_s}};
}

QString HearingPage::readMode() const
{
    return Cases::rawValue(digestReadMode());
}

QString HearingPage::aliases() const
{
    return commandAliasesRaw();
}

bool HearingPage::clarifiesPhrases() const
{
    return phraseClarifyEnabled();
}

QString HearingPage::lastHeardLine() const
{
    const QString &heard = m_app.talk()->lastSaidDebug();
    // The explicit QString gives both arms of the conditional one type, even where + yields a
    // string builder. An empty text gives an empty line without the prefix.
    return heard.isEmpty() ? QString() : QString("Last heard: "_L1 + heard);
}

void HearingPage::setDigestsLongReplies(bool isOn)
{
    autoDigestEnabled.set(isOn);
    announceChange();
}

void HearingPage::stepWordThreshold(int steps)
{
    // Steps may be negative. From 150, one step down would be 100 and is held at 120; the next
    // step up then gives 170, so the values need not be multiples of 50. From 1980, one step up
    // stops at 2000.
    digestWordThreshold.set(std::clamp(digestWordThreshold() + steps * wordsPerStep, fewestWords, mostWords));
    announceChange();
}

void HearingPage::selectReadMode(const QString &id)
{
    // An unknown id leaves the stored mode alone, though the change is still announced.
    if (const auto mode = Cases::fromRawValue<DigestReadMode>(id))
        digestReadMode.set(*mode);
    announceChange();
}

void HearingPage::editAliases(const QString &text)
{
    commandAliasesRaw.set(text);
    Q_EMIT changed();
}

void HearingPage::setClarifiesPhrases(bool isOn)
{
    phraseClarifyEnabled.set(isOn);
    Q_EMIT changed();
}

#include "moc_HearingPage.cpp"
