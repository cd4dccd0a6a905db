/*
 * Governs what the assistant may do without asking: the approval posture for tools, the temporary
 * grant, the check of spoken text, and the access to apps and screen. The page keeps no copy of
 * these values; getters read them from settings and shared controllers, and the switches write
 * them back there. Some changes are announced by the page itself, others arrive through signals
 * that the constructor follows. The actions at the end reach beyond the page into chat, talk and
 * dictation.
 */
#include "App/Settings/Advanced/GuardrailsPage.h"

#include "Agent/Approval/ToolApprovalGate.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Talk/TalkState.h"
#include "App/Turn/ChatTurns.h"
#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Platform/Platform.h"
#include "Screen/RegionScreenshotController.h"
#include "Screen/ScreenCaptureService.h"
#include "Settings/ToolSettings.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Talk/PhraseTelemetry.h"
#include "Voice/Talk/VoiceThreadStore.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// The settings object of the shared controller, not a copy, so a switch on this page acts on
// dictation directly.
static DictationSettings &dictationSettings()
{
    return DictationController::shared().settings();
}

GuardrailsPage::GuardrailsPage(AppState &app) : SettingsPage(app)
{
    // A confirmation that appears in the island or goes away changes waitingLine().
    follow(app.chat(), &ChatState::islandConfirmChanged);
    follow(&dictationSettings(), &DictationSettings::confirmTalkBeforeSendChanged,
           &DictationSettings::softSkipTalkConfirmChanged);
    // A grant runs out with time, so while one is active the page looks again after 5 s. That look
    // emits changed(), which sets up the next one, until no grant is left. With 12 s to go, the
    // looks after 5 and 10 s find it active, and the one after 15 s shows the lock.
    const auto awaitEndOfGrant = [this] {
        if (hasActiveGrant())
            m_nextLook.start(*Platform::current().clock, 5s, [this] { Q_EMIT changed(); });
    };
    connect(this, &SettingsPage::changed, this, awaitEndOfGrant);
    // A grant may be active before the page opens, when no changed() has come yet to start the
    // looks.
    awaitEndOfGrant();
}

QString GuardrailsPage::toolGrantStatusLabel() const
{
    // Tested before the grant, which makes no difference while nothing has to be approved.
    if (toolApprovalPosture() == ToolApprovalPosture::Off)
        return u"Posture Off — tools run without asking"_s;
    return hasActiveGrant() ? u"Unlocked · temporary grant active"_s
                            : u"Locked · "_s + Cases::label(toolApprovalPosture());
}

bool GuardrailsPage::hasActiveGrant() const
{
    return ToolApprovalGate::shared().hasActiveGrant();
}

QString GuardrailsPage::waitingLine() const
{
    // The island can also ask for other confirmations; those aren't about a tool and give an empty
    // line.
    const auto card = m_app.chat()->islandConfirm();
    return card && card->kind == IslandConfirm::Kind::ToolCall ? "Waiting: "_L1 + card->question : QString();
}

QList<SettingsChoice> GuardrailsPage::postures() const
{
    using enum ToolApprovalPosture;
    const auto choice = [](ToolApprovalPosture posture, const QString &detail) {
        // The raw value serves as the id of the choice, and selectPosture() turns it back into a
        // posture.
        return SettingsChoice{Cases::rawValue(posture), Cases::label(posture), detail};
    };
    return {
        choice(Off, u"All tools run without approval (not recommended)."_s),
        choice(
            Auto,
            u"Read tools free; other commands, steps in windows, sensitive paths and orders to agents wait for your Yes."_s),
        choice(Strict, u"Files to write, commands and orders to agents wait for your Yes."_s)};
}

QString GuardrailsPage::posture() const
{
    return Cases::rawValue(toolApprovalPosture());
}

QList<int> GuardrailsPage::grantLengths() const
{
    return {15, 30, 60};
}

int GuardrailsPage::grantMinutes() const
{
    return toolApprovalGrantMinutes();
}

bool GuardrailsPage::reviewsTalk() const
{
    // The review of talk applies to each engine but local push-to-talk.
    return !isLocalPTT(rivuderoEngine());
}

bool GuardrailsPage::confirmsTalk() const
{
    return dictationSettings().confirmTalkBeforeSend();
}

bool GuardrailsPage::skipsConfirmForMicroCommands() const
{
    return dictationSettings().softSkipTalkConfirm();
}

bool GuardrailsPage::allowsSensitiveApps() const
{
    return desktopAllowSensitiveApps();
}

bool GuardrailsPage::showsDesktopBanner() const
{
    return desktopPresenceEnabled();
}

bool GuardrailsPage::capturesRegions() const
{
    return regionScreenshotEnabled();
}

void GuardrailsPage::allowTools()
{
    ToolApprovalGate::shared().grantSession(grantMinutes());
    report(u"Tools unlocked %1m"_s.arg(grantMinutes()));
}

void GuardrailsPage::lockTools()
{
    ToolApprovalGate::shared().revokeSession();
    report(u"Tool grant revoked"_s);
}

void GuardrailsPage::selectPosture(const QString &id)
{
    // An unknown id gives no posture, and the setting stays as it is.
    if (const auto chosen = Cases::fromRawValue<ToolApprovalPosture>(id)) {
        toolApprovalPosture.set(*chosen);
        report(u"Tool posture · "_s + Cases::label(*chosen));
    }
}

void GuardrailsPage::selectGrantMinutes(int minutes)
{
    toolApprovalGrantMinutes.set(minutes);
    report(u"Tool grant length · %1m"_s.arg(minutes));
}

void GuardrailsPage::switchConfirmTalk(bool isOn)
{
    // No changed() is needed here, since the page follows the signal of this setting.
    dictationSettings().setConfirmTalkBeforeSend(isOn);
}

void GuardrailsPage::switchSkipConfirm(bool isOn)
{
    dictationSettings().setSoftSkipTalkConfirm(isOn);
}

void GuardrailsPage::switchSensitiveApps(bool isOn)
{
    desktopAllowSensitiveApps.set(isOn);
    // The constructor follows no signal for this setting, so the page has to announce the change
    // itself.
    Q_EMIT changed();
}

void GuardrailsPage::switchDesktopBanner(bool isOn)
{
    desktopPresenceEnabled.set(isOn);
    Q_EMIT changed();
}

void GuardrailsPage::switchRegionScreenshot(bool isOn)
{
    regionScreenshotEnabled.set(isOn);
    // The stored value is what the getter shows; starting or stopping the controller makes the
    // switch take effect at once.
    if (isOn)
        RegionScreenshotController::shared().start();
    else
        RegionScreenshotController::shared().stop();
    Q_EMIT changed();
}

void GuardrailsPage::testCapture()
{
    using namespace ScreenCaptureService;
    // The context is the app and not the page, so the result still arrives after the page has
    // closed. For the same reason the callback captures the app and not this.
    QCoro::connect(writeTempImage(captureActiveDisplay(1280, 0.72), u"bh-test"_s), &m_app,
                   [app = &m_app](const Stored &path) {
                       // A stored image takes the same way into the chat as a region screenshot,
                       // so the test covers that step too. A failure ends up in the status line
                       // with its description.
                       if (path)
                           app->chat()->ingestRegionScreenshot(*path);
                       else
                           app->activity()->setStatusMessage("Screen capture failed: "_L1 + path.error().description);
                   });
}

void GuardrailsPage::clearDictationHistory()
{
    ActivityState *activity = m_app.activity(); // the page may be gone when it is done
    QCoro::connect(DictationController::shared().clearHistory(), activity, [activity](bool isCleared) {
        activity->setStatusMessage(isCleared ? u"Dictation history cleared"_s : u"Couldn't clear dictation history"_s);
    });
}

void GuardrailsPage::clearIslandChat()
{
    // What still runs is stopped before anything is cleared, or its answer could land in the
    // emptied chat. Talk is cancelled just when cancelQuestion() returns false and a talk turn is
    // busy.
    if (!m_app.chat()->cancelQuestion() && m_app.talk()->talkTurnBusy())
        m_app.talk()->hardCancelTalk();
    m_app.chat()->takeScreenshots(); // a waiting screenshot would go along with the next question, unseen
    m_app.chat()->publishChat({});
    m_app.chat()->turns().rememberAnswer({}); // "show full details" would bring the last answer back
    VoiceThreadStore::shared().forget(Platform::current().clock->now()); // the brain is told of it at the next start
    PhraseTelemetry::forget();
    QList<ActivityLine> activity = m_app.activity()->activityLines(); // the brain reads the activity list too
    // Lines of other kinds stay, as they are no part of the conversation. The filter works on a
    // copy that is set once at the end, so the list changes in a single step.
    activity.removeIf([](const ActivityLine &line) {
        return line.kind == ActivityKind::Voice || line.kind == ActivityKind::Assistant;
    });
    m_app.activity()->setActivityLines(activity);
    report(u"Island chat cleared"_s);
}

#include "moc_GuardrailsPage.cpp"
