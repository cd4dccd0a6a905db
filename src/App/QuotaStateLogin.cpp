/*
 * Starts a provider's sign-in, shows the sentence it ends with, and then looks repeatedly for
 * usable quotas. Each round asks for a refresh, waits, and checks the result; success or the last
 * attempt ends the chain. The rounds follow one another through one delayed task.
 */
#include "App/QuotaState.h"

#include "App/AppState.h"
#include "App/BrainState.h"
#include "App/TalkState.h"
#include "Platform/Platform.h"
#include "Quota/QuotaLoginLauncher.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto firstLoginCheckDelay = 10s;
constexpr auto loginCheckInterval = 15s;
// The first refresh comes after 10 s and each check 15 s after its refresh, so checks fall at 25
// s, 40 s and so on. The twentieth, at 10 + 20 × 15 = 310 s, is the last.
constexpr int mostLoginChecks = 20;

void QuotaState::beginQuotaLogin(QuotaProvider provider)
{
    QCoro::connect(QuotaLoginLauncher::begin(provider), this, [this, provider](const QString &sentence) {
        m_app.talk()->setStatusMessage(sentence);
        if (provider == QuotaProvider::Claude)
            m_app.brain()->setClaudeAuthMessage(sentence);
        m_app.talk()->pushActivity(ActivityKind::Lifecycle, "Usage login "_L1 + displayName(provider), sentence);
        m_postLoginWatchTask.start(*Platform::current().clock, firstLoginCheckDelay,
                                   [this, provider] { watchQuotaAfterLogin(provider, mostLoginChecks); });
    });
}

void QuotaState::watchQuotaAfterLogin(QuotaProvider provider, int attemptsLeft)
{
    refreshProviderQuotasIfStale(Force::No);
    // Checks what the refresh above has brought by then, without waiting for it to report its end.
    m_postLoginWatchTask.start(*Platform::current().clock, loginCheckInterval, [this, provider, attemptsLeft] {
        TalkState &talk = *m_app.talk();
        const QString name = displayName(provider);
        if (providerQuotas().value(provider).isUsable()) {
            talk.setStatusMessage(name + " usage connected"_L1);
            // Ends the watch, as no further task is started.
            talk.pushActivity(ActivityKind::Lifecycle, "Usage connected "_L1 + name);
        } else if (attemptsLeft > 1) {
            watchQuotaAfterLogin(provider, attemptsLeft - 1);
        } else {
            talk.setStatusMessage(name + u" still not connected — finish sign-in, then Retry usage"_s);
        }
    });
}

void QuotaState::copyQuotaLoginCommand(QuotaProvider provider)
{
    const QString sentence = QuotaLoginLauncher::copyLoginHint(provider);
    m_app.talk()->setStatusMessage(sentence);
    m_app.talk()->pushActivity(ActivityKind::Lifecycle, "Usage copy-login "_L1 + displayName(provider), sentence);
}
