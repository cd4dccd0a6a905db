#include "Sessions/Continue/DravoKeystepClient.h"

#include "Platform/Json.h"
#include "Platform/Network/Http.h"
#include "Platform/Platform.h"
#include "Sessions/Continue/DravoKeystepFormat.h"
#include "Settings/IslandSettings.h"

#include <QHostAddress>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace ContinueStackPolicy;

/// The key and the user's words leave this machine encrypted, or not at all.
static std::optional<QUrl> endpoint()
{
    QUrl url = QUrl(BrillhavenSettings::quennetBaseURL()).adjusted(QUrl::StripTrailingSlash);
    if (url.scheme() != "https"_L1 && !QHostAddress(url.host()).isLoopback())
        return {};
    url.setPath((url.path() == "/"_L1 ? QString() : url.path()) + "/v1/keystep"_L1);
    return url;
}

QCoro::Task<DravoVerdict> DravoKeystepClient::evaluate(QList<Candidate> candidates, QString apiKey,
                                                       std::stop_token stop)
{
    const QString key = apiKey.trimmed();
    if (key.isEmpty())
        co_return DravoVerdict{.error = u"no_key"_s};
    const Platform &platform = Platform::current();
    const auto prepared = DravoKeystepFormat::prepare(candidates, platform.clock->now(), platform.folders.home);
    if (!prepared)
        co_return DravoVerdict{.error = u"no_candidates"_s};
    const auto url = endpoint();
    if (!url)
        co_return DravoVerdict{.error = u"network"_s};

    const Http::Request request{.url = *url,
                                .method = Http::Post,
                                .headers = {{"Content-Type", "application/json"},
                                            {"Authorization", "Bearer " + key.toUtf8()},
                                            {"User-Agent", "Brillhaven-DravoContinue/1"}},
                                .body = Json::text(prepared->body),
                                .limit = 2500ms};
    const auto answer = co_await Http::send(request, stop);
    if (answer)
        co_return DravoKeystepFormat::parse(answer->body, prepared->criteriaKeys);
    const HttpError &error = answer.error();
    co_return DravoVerdict{.error =
                               error.kind == HttpError::Refused ? u"http_%1"_s.arg(error.answer.status) : u"network"_s};
}
