#include "Quota/QuotaFetchers.h"

#include "Quota/Claude/ClaudeCLIUsage.h"
#include "Quota/Codex/CodexQuotaFetcher.h"
#include "Quota/Cursor/CursorQuotaFetcher.h"
#include "Quota/Grok/GrokQuotaFetcher.h"

void QuotaFetchers::install(const QProcessEnvironment &env)
{
    byProvider = {{QuotaProvider::Codex, std::bind_front(CodexQuotaFetcher::fetch, env)},
                  {QuotaProvider::Cursor, std::bind_front(CursorQuotaFetcher::fetch, env)},
                  {QuotaProvider::Grok, std::bind_front(GrokQuotaFetcher::fetch, env)},
                  {QuotaProvider::Claude, std::bind_front(ClaudeCLIUsage::fetch, env)}};
}
