/*
 * Fills the table of fetchers, replacing what it held, with one entry for each of four providers.
 */
#include "Quota/QuotaFetchers.h"

#include "Platform/Children/SharedEnvironment.h"
#include "Quota/Claude/ClaudeCLIUsage.h"
#include "Quota/Codex/CodexQuotaFetcher.h"
#include "Quota/Cursor/CursorQuotaFetcher.h"
#include "Quota/Grok/GrokQuotaFetcher.h"

void QuotaFetchers::install(const QProcessEnvironment &env)
{
    const QProcessEnvironment shared = sharedEnvironment(env);
    // Each entry keeps its own copy of the environment, which therefore outlives this call. The
    // stop token is left for the caller to pass.
    byProvider = {{QuotaProvider::Codex, std::bind_front(CodexQuotaFetcher::fetch, shared)},
                  {QuotaProvider::Cursor, std::bind_front(CursorQuotaFetcher::fetch, shared)},
                  {QuotaProvider::Grok, std::bind_front(GrokQuotaFetcher::fetch, shared)},
                  {QuotaProvider::Claude, std::bind_front(ClaudeCLIUsage::fetch, shared)}};
}
