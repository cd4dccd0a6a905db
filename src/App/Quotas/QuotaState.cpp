/*
 * Keeps the display flags of the quota meters and takes the user through signing in to a provider.
 * Changes to the flags are announced first and then passed to the panel, whose frame depends on
 * them. A sign-in yields one sentence, which is shown and also decides whether the watch begins.
 * The watch then alternates between a refresh and a delayed check until the quota is usable, the
 * provider is hidden or the attempts run out.
 */
#include "App/Quotas/QuotaState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "App/Island/IslandState.h"
#include "Island/Panel/IslandPanel.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Quota/QuotaLoginLauncher.h"
#include "Settings/IslandSettings.h"
#include "Voice/Credentials/ClaudeCredentialStore.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

QuotaState::QuotaState(AppState &app)
    : m_app(app), m_pinQuotaWindows(BrillhavenSettings::pinQuotaWindows()), m_status(*app.activity())
{
}

void QuotaState::setPinQuotaWindows(bool pinned)
{
    // The new value is in place before the signal, so listeners read it. The signal goes out even
    // if nothing has changed, but storing and refitting are kept for a real change.
    const bool wasPinned = std::exchange(m_pinQuotaWindows, pinned);
    Q_EMIT pinQuotaWindowsChanged();
    if (pinned == wasPinned)
        return;
    BrillhavenSettings::pinQuotaWindows.set(pinned);
    m_app.island()->panel().syncFrameToCurrentSurface(IslandPanel::Animated::Yes);
}

void QuotaState::setUsageWindowsHovered(bool hovered)
{
    const bool wasHovered = std::exchange(m_usageWindowsHovered, hovered);
    Q_EMIT usageWindowsHoveredChanged();
    // A collapsed island keeps its frame; only the flag changes.
    if (hovered != wasHovered && m_app.island()->isExpanded())
        m_app.island()->panel().syncFrameToCurrentSurface(IslandPanel::Animated::Yes);
}

void QuotaState::toggleHiddenExpanded()
{
    setQuotaHiddenExpanded(!quotaHiddenExpanded());
    m_app.island()->panel().syncFrameToCurrentSurface(IslandPanel::Animated::Yes);
}

constexpr auto firstLoginCheckDelay = 10s;
constexpr auto loginCheckInterval = 15s;
// Counts the checks, not the refreshes before them: the watch called with 1 still checks once, and
// then gives up with the closing message.
constexpr int mostLoginChecks = 20;

static QCoro::Task<QString> beginClaudeLogin()
{
    // Turns the outcome into a sentence, so that both branches in `beginQuotaLogin()` give the
    // same kind of task.
    co_return sentenceOf(co_await ClaudeCredentialStore::beginOAuthLogin());
}

/// The sentence ends so if the user has cancelled the sign-in, whichever provider it is.
static bool isCancelled(const QString &sentence)
{
    // Depends on the wording: if the sentence is changed only where it is made, a cancelled
    // sign-in will start the watch.
    return sentence.endsWith("connect cancelled."_L1);
}

void QuotaState::beginQuotaLogin(QuotaProvider provider)
{
    auto login = provider == QuotaProvider::Claude ? beginClaudeLogin() : QuotaLoginLauncher::begin(provider);
    QCoro::connect(std::move(login), this, [this, provider](const QString &sentence) {
        m_app.activity()->setStatusMessage(sentence);
        m_app.activity()->pushActivity(ActivityKind::Lifecycle, "Usage login "_L1 + displayName(provider), sentence);
        // Any other sentence starts the watch, even one that tells of a failure.
        if (!isCancelled(sentence))
            m_postLoginWatchTask.start(*Platform::current().clock, firstLoginCheckDelay,
                                       [this, provider] { watchQuotaAfterLogin(provider, mostLoginChecks); });
    });
}

void QuotaState::watchQuotaAfterLogin(QuotaProvider provider, int attemptsLeft)
{
    // Set only while the call below runs. Whatever the refresh does after it has returned no
    // longer finds the provider here.
    m_awaitedProvider = provider;
    refreshProviderQuotasIfStale(Force::No);
    m_awaitedProvider.reset();
    m_postLoginWatchTask.start(*Platform::current().clock, loginCheckInterval, [this, provider, attemptsLeft] {
        // Asked at each check, since the user may hide the provider during the wait. The watch
        // then ends without a message.
        if (BrillhavenSettings::hiddenQuotaProviders().contains(provider))
            return;
        const QString name = displayName(provider);
        if (providerQuotas().value(provider).isUsable()) {
            m_app.activity()->tellNews(name + " usage connected"_L1);
            m_app.activity()->pushActivity(ActivityKind::Lifecycle, "Usage connected "_L1 + name);
        } else if (attemptsLeft > 1) {
            watchQuotaAfterLogin(provider, attemptsLeft - 1);
        } else {
            m_app.activity()->tellNews(name + u" still not connected — finish sign-in, then Retry usage"_s);
        }
    });
}

void QuotaState::copyQuotaLoginCommand(QuotaProvider provider)
{
    const QString sentence = QuotaLoginLauncher::copyLoginHint(provider);
    m_app.activity()->setStatusMessage(sentence);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, "Usage copy-login "_L1 + displayName(provider), sentence);
}

void QuotaState::openAccount(QuotaProvider provider)
{
    if (provider != QuotaProvider::Cursor)
        return beginQuotaLogin(provider);
    // Cursor has no sentence to wait for: its page and the app are opened, the result of the
    // latter is dropped, and the quotas are tried again once after 2.5 s.
    KeyFocus::shared().open(reauthURL(provider));
    std::ignore = QuotaLoginLauncher::openCursor();
    m_retryAfterReauth.start(*Platform::current().clock, 2500ms, [this] { retryProviderQuotas(); });
}

#include "moc_QuotaState.cpp"
