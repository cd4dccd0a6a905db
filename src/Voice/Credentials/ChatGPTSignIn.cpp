#include "Voice/Credentials/APIKeyStore.h"

#include "Platform/Background.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Quota/Codex/CodexQuotaFetcher.h"
#include "Quota/QuotaLoginLauncher.h"
#include "Quota/TerminalLoginOpener.h"
#include "Voice/Credentials/CredentialFiles.h"

#include <QCoroTimer>
#include <QFile>
#include <QTimer>

using CodexQuotaFetcher::Credentials;
using CodexQuotaFetcher::CredentialsResult;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

QString authFile()
{
    return CodexQuotaFetcher::authFileURL(QProcessEnvironment::systemEnvironment());
}

std::optional<Credentials> storedSignIn()
{
    const auto parsed = CodexQuotaFetcher::parseCredentials(CredentialFiles::read(authFile()));
    return parsed ? std::optional(*parsed) : std::nullopt;
}

/// Reads the file anew: the Codex tool may have used up the refresh token that we remember.
auto readSignIn()
{
    return Background::ResultOf([] {
        QFile::setPermissions(authFile(), QFile::ReadOwner | QFile::WriteOwner);
        return storedSignIn();
    });
}

/// Only the waiting ends early. The refresh goes on, and the next reader finds its tokens in the file.
QCoro::Task<> awaitRefresh(Credentials signIn, std::stop_token stop)
{
    QTimer patience;
    patience.start(12s);
    const auto wake = [&patience] { QMetaObject::invokeMethod(&patience, [&patience] { patience.start(0); }); };
    const std::stop_callback onStop(stop, wake);

    QCoro::connect(CodexQuotaFetcher::refresh(signIn, authFile()), &patience, [wake](const CredentialsResult &fresh) {
        if (!fresh)
            log(u"[Brain] "_s + fresh.error().errorDescription());
        wake();
    });
    co_await patience;
}

} // namespace

std::optional<QString> APIKeyStore::oauthAccessToken()
{
    const auto signIn = storedSignIn();
    return signIn ? std::optional(signIn->accessToken) : std::nullopt;
}

QCoro::Task<std::optional<QString>> APIKeyStore::oauthAccessToken(Refresh refresh, std::stop_token stop)
{
    const auto signIn = co_await readSignIn();
    if (!signIn || stop.stop_requested())
        co_return std::nullopt;
    if (refresh == Refresh::WhenDue && !CodexQuotaFetcher::needsRefresh(*signIn, Platform::current().clock->now()))
        co_return signIn->accessToken;

    co_await awaitRefresh(*signIn, stop);
    if (stop.stop_requested())
        co_return std::nullopt;
    const auto renewed = co_await readSignIn();
    co_return renewed ? std::optional(renewed->accessToken) : std::nullopt;
}

std::optional<QString> APIKeyStore::oauthAccountId()
{
    const auto signIn = storedSignIn();
    return signIn ? signIn->accountId : std::nullopt;
}

QCoro::Task<CredentialOutcome> APIKeyStore::beginOAuthLogin()
{
    // An expired sign-in doesn't keep the user from a new one.
    const auto signIn = co_await readSignIn();
    if (signIn && !CodexQuotaFetcher::needsRefresh(*signIn, Platform::current().clock->now()))
        co_return u"Already signed in via ChatGPT / Codex"_s;
    if (!co_await QuotaLoginLauncher::confirmCodexConnect())
        co_return CredentialFailure{u"Codex connect cancelled."_s};

    const QString tool = co_await QuotaLoginLauncher::resolveCLI(u"codex"_s);
    if (!TerminalLoginOpener::open(QuotaLoginLauncher::codexLoginBody(tool), u"codex-chatgpt"_s,
                                   u"Brillhaven — ChatGPT / Codex sign-in…"_s))
        co_return CredentialFailure{
            u"Could not open Terminal. Run `codex login` (install: npm i -g --prefix ~/.local @openai/codex), then Recheck here."_s};
    co_return u"Opened Terminal — installing Codex if needed, then `codex login` opens the browser. Then Recheck here."_s;
}
