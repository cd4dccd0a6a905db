/*
 * Fetches the README of the repository whose page is open, unless the page's text seems to hold it
 * already. fetchReadmeIfNeeded() tries the raw addresses one by one and the API last. getReadme()
 * makes each request and gives none for a failure, a very short body or an error page, so the next
 * address gets its turn.
 */
#include "Browser/Page/GitHubReadmeService.h"

#include "Browser/Page/GitHubRepoUnderlayPolicy.h"
#include "Platform/Network/Http.h"
#include "Platform/Storage/FileText.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace GitHubRepoUnderlayPolicy;
using GitHubReadmeService::Readme;

constexpr qsizetype longestText = 64 * 1024; // far more than a brain is given

static Addresses configuredAddresses()
{
    // Supplies the usual address for each variable that is not set.
    const Addresses usual;
    return {qEnvironmentVariable("BRILLHAVEN_GITHUB_DOMAIN", usual.webDomain),
            qEnvironmentVariable("BRILLHAVEN_GITHUB_RAW_URL", usual.raw),
            qEnvironmentVariable("BRILLHAVEN_GITHUB_API_URL", usual.api)};
}

static bool looksLikeHTMLError(const QString &body)
{
    const QString lower = body.toLower();
    // An HTML page counts only by its beginning, so a README with HTML further down passes.
    return Text::startsWithAny(lower, {u"<!doctype html", u"<html"}) || lower.contains("404: not found"_L1);
}

static QCoro::Task<std::optional<Readme>> getReadme(QUrl url, QByteArray accept, std::stop_token stop)
{
    const Http::Request request{
        .url = url,
        .headers = {{"User-Agent", "Brillhaven-HUD/1.0 (GitHub README underlay)"}, {"Accept", accept}},
        .limit = 6s,
        .limitInAll = 10s};
    const auto answer = co_await Http::send(request, stop);
    if (!answer)
        co_return std::nullopt;
    const QString text = FileText::decoded(answer->body).left(longestText).trimmed();
    // At least 40 characters must remain after trimming.
    if (!Text::isLongerThan(text, 39) || looksLikeHTMLError(text))
        co_return std::nullopt;
    co_return Readme{text, url.toString(QUrl::FullyEncoded)};
}

QCoro::Task<std::optional<Readme>> GitHubReadmeService::fetchReadmeIfNeeded(QString pageURL,
                                                                            QString existingVisibleText,
                                                                            std::stop_token stop)
{
    const Addresses addresses = configuredAddresses();
    const auto repo = parseRepo(pageURL, addresses);
    if (!repo || axLikelyIncludesReadme(existingVisibleText))
        co_return std::nullopt;
    for (const QUrl &url : rawReadmeURLs(*repo, addresses)) {
        const auto readme = co_await getReadme(url, "text/plain, text/markdown, */*", stop);
        // A stop has to end the loop too, or the remaining addresses and the API would still be
        // tried.
        if (readme || stop.stop_requested())
            co_return readme;
    }
    co_return co_await getReadme(apiReadmeURL(*repo, addresses), "application/vnd.github.raw", stop);
}
