/*
 * Offers the choice of voice backend on top of the inherited engine and verbosity choices, and can
 * tidy up the session windows. The mode is read from the presentation state and changed through
 * the talk state's voice choices. Mode texts contain hotkey names, so the page follows hotkey
 * changes as well as the backend. Tidying runs as a free coroutine that holds no reference to the
 * page.
 */
#include "App/Settings/Voice/TalkPage.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Presentation/PresentationState.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "App/Talk/VoiceChoices.h"
#include "Platform/Log.h"
#include "Sessions/Launch/TerminalWindowTiler.h"
#include "Settings/HotkeySettings.h"
#include "Settings/VoiceSettings.h"

#include <QPointer>

using namespace Qt::StringLiterals;
using BrillhavenSettings::VoiceBackend;

static QString realtimeDetail()
{
    return u"Speech-to-speech. Needs a Platform sk-… key — ChatGPT Plus is not enough."_s;
}

// The QPointer is copied into the coroutine frame and tested after each wait, because the
// application state may be gone by then.
static QCoro::Task<> organize(QPointer<AppState> app)
{
    co_await app->sessions()->refreshSessionsAndWait(Force::Yes);
    if (!app)
        co_return;
    // Built after the refresh, so that it works with the renewed list of sessions.
    const TerminalWindowTiler::Request request{u"auto"_s, u"sessions"_s, app->sessions()->visibleAgentSessions(), true};
    const TerminalArrangeReport report = co_await TerminalWindowTiler::arrangeReport(request);
    const QString reply = report.chatSummary();
    // The status shows the first line of the reply: "Done\nTwo moved" would appear as "Done". The
    // log gets all of it, even if the state is gone.
    if (app)
        app->activity()->setStatusMessage(reply.section(u'\n', 0, 0));
    log("[Settings] organize: "_L1 + reply);
}

TalkPage::TalkPage(AppState &app) : SpokenReplyPage(app)
{
    follow(app.presentation(), &PresentationState::voiceBackendChanged);
    follow(&HotkeyNotifications::shared(), &HotkeyNotifications::brillhavenHotkeysDidChange);
}

QList<SettingsModeItem> TalkPage::modes() const
{
    // Same backends and ids as modeRows, with shorter texts and a badge, so a change to the
    // backends belongs in both.
    return {{Cases::rawValue(VoiceBackend::OpenaiRealtime), u"Conversational AI"_s, realtimeDetail(), u"Needs key"_s},
            {Cases::rawValue(VoiceBackend::Rivudero), u"Rivudero"_s,
             BrillhavenSettings::withHotkeys(u"Hold {talk}. Answers use the brain you pick."), u"Included"_s}};
}

QList<SettingsChoice> TalkPage::modeRows() const
{
    return {
        {Cases::rawValue(VoiceBackend::OpenaiRealtime), VoiceChoices::title(VoiceBackend::OpenaiRealtime),
         realtimeDetail()},
        {Cases::rawValue(VoiceBackend::Rivudero), VoiceChoices::title(VoiceBackend::Rivudero),
         BrillhavenSettings::withHotkeys(
             u"Hold {talk} to record, then release to send. Talk shares the Type speech engine. Answers use the brain "
             u"you pick.")}};
}

QString TalkPage::mode() const
{
    return Cases::rawValue(m_app.presentation()->voiceBackend());
}

bool TalkPage::usesSpeechEngine() const
{
    return m_app.presentation()->voiceBackend() == VoiceBackend::Rivudero;
}

bool TalkPage::reviewsTalk() const
{
    // True unless the engine set for Rivudero counts as local push-to-talk; the selected mode
    // plays no part.
    return !BrillhavenSettings::isLocalPTT(BrillhavenSettings::rivuderoEngine());
}

void TalkPage::selectMode(const QString &id)
{
    if (const auto backend = Cases::fromRawValue<VoiceBackend>(id))
        m_app.talk()->voice().applyVoiceBackend(*backend);
}

void TalkPage::organizeSessions()
{
    // A QCoro task starts at once and is not cancelled when its handle is dropped, so the result
    // can be ignored here.
    organize(&m_app);
}

#include "moc_TalkPage.cpp"
