/*
 * Turns a provider's quota into the texts and rows of its place in the usage strip.
 * `QuotaLine::of` takes one of two ways: an error goes to `describeError`, which fills the short
 * reason and the button texts, while usage becomes hover help, rows and a billing caption. Which
 * buttons make sense is decided from the wording of the error, so a change to those sentences can
 * change what the strip offers.
 */
#include "Quota/QuotaLine.h"

#include "Platform/DateText.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"
#include "Quota/QuotaBillingDetail.h"
#include "Quota/QuotaDisplay.h"
#include "Quota/QuotaMonitorPolicy.h"
#include "Quota/UsageQuotaWindowPolicy.h"
#include "Quota/UsageStripLayout.h"

using namespace Qt::StringLiterals;

/// In the order of `QuotaProvider`.
constexpr struct
{
    // `login` and `copy` serve a provider without a credential, `staleSession` one whose sign-in
    // was turned down.
    QStringView login, copy, staleSession;
} hints[] = {
    {u"Opens Terminal for `codex login` (same as Settings → Brain).",
     u"Copy `codex login` — paste it in Terminal if Login doesn't open one",
     u"Codex: run `codex login` if the local token is stale."},
    {u"Opens the Cursor app so Brillhaven can read the local session.", u"Copy the Cursor dashboard link",
     u"Cursor: open the Cursor app and stay signed in, then Retry."},
    {u"Opens Terminal for `grok login`, same as the Grok brain path.",
     u"Copy `grok login` — paste it in Terminal if Login doesn't open one",
     u"Grok: run `grok login` in a terminal if local credentials expired."},
    {u"Opens Terminal for `claude auth login`. It is for the meter: Claude as a brain needs a key.",
     u"Copy `claude auth login` — paste it in Terminal if Login doesn't open one",
     u"Claude: run `claude auth login` if the local CLI session is stale."},
};

// Picks the most useful few words: advice after a dash, else the HTTP status, else what follows
// the first colon, else the whole error.
static QString shortened(const QString &error)
{
    // Takes a preceding " at" along, so that no loose word stays behind.
    static const Expression address(uR"((?: at)? ?https?://\S+)");
    static const Expression refusal(uR"(^HTTP (\d+))");
    const QString advice = error.section(u"— "_s, 1).remove(address).trimmed();
    // "HTTP 503: busy" becomes "HTTP 503", and status 429 is put in words. Advice after a dash
    // wins over both.
    if (const auto status = refusal->match(error); advice.isEmpty() && status.hasMatch())
        return status.captured(1) == "429"_L1 ? u"too many requests"_s : status.captured();
    // "Timed out: no answer" leaves "no answer".
    const QString reason = error.section(u": "_s, 1); // the row names the provider
    return Text::clippedLine(!advice.isEmpty() ? advice : reason.isEmpty() ? error : reason, 32);
}

static void describeError(QuotaLine &line, const QString &error)
{
    // Indexed by the enum's value: a new provider needs its row in `hints` at the same position,
    // or this reads the wrong one or past the end.
    const auto &hint = hints[int(line.provider)];
    line.isError = true;
    line.help = error;
    line.shortError = shortened(error);
    line.isSignedOut = QuotaMonitorPolicy::isMissingCredential(error);
    // Returns early, so the account label stays empty and a missing sign-in offers the login texts
    // instead.
    if (line.isSignedOut) {
        line.actionHelp = hint.login.toString();
        line.copyHint = hint.copy.toString();
        line.hideHelp = u"Hide %1 usage. Restore from the Hidden row."_s.arg(line.name);
        return;
    }
    // From here on a credential was found, and reading again may be enough.
    line.actionHelp = u"Re-read usage from the local %1 session"_s.arg(line.name);
    line.hideHelp = u"Hide %1 usage"_s.arg(line.name);
    if (QuotaProviders::isAuthError(error)) {
        line.accountLabel = reauthLabel(line.provider);
        line.accountHelp =
            u"%1\nOpens the account page. If you’re already signed in there, use Retry — Brillhaven reads "
            "usage from the local app session, not the browser tab.\n%2"_s.arg(error, hint.staleSession);
    }
}

static QuotaRow rowOf(const QuotaWindow &window, const QString &accessibilityLabel)
{
    const QString label = UsageQuotaWindowPolicy::label(window);
    const QString percent = QuotaDisplay::formatUsedPercent(window.usedPercent);
    return {.percent = percent,
            .fraction = window.usedPercent / 100,
            .isWeekly = label == "Weekly"_L1,
            .compactLabel = UsageQuotaWindowPolicy::compactLabel(window),
            .help = u"%1: %2 used"_s.arg(label, percent),
            .accessibilityLabel = accessibilityLabel};
}

// One line each for the account, every window and the billing supplement, where present, then the
// age of the reading and the hint about the refresh button.
static QString usageHoverHelp(const ProviderQuota &quota, const QuotaLine::Viewing &viewing)
{
    QStringList lines;
    if (quota.identity)
        lines << *quota.identity;
    for (const QuotaWindow &window : quota.windows) {
        QStringList facts{u"%1: %2 used"_s.arg(window.label, QuotaDisplay::formatUsedPercent(window.usedPercent))};
        if (window.detail)
            facts << *window.detail;
        if (window.resetsAt && *window.resetsAt >= viewing.now) // not "resets Jan 1, 1970"
            facts << "resets "_L1 + DateText::moment(window.resetsAt->toTimeZone(viewing.timeZone), viewing.locale);
        lines << facts.join(u" · ");
    }
    if (const auto supplement = QuotaBillingDetail::supplement(quota.billing))
        lines << *supplement;
    lines << "Updated "_L1 + QuotaDisplay::relativeAge(quota.updatedAt, viewing.now) << u"↻ re-reads local sessions"_s;
    return lines.join(u'\n');
}

QuotaLine QuotaLine::of(const ProviderQuota &quota, const Viewing &viewing)
{
    using namespace UsageQuotaWindowPolicy;
    QuotaLine line{.id = rawValue(quota.provider), .provider = quota.provider, .name = displayName(quota.provider)};
    // An error wins even if the record still holds windows: no rows or caption are filled then.
    if (quota.error) {
        describeError(line, *quota.error);
        return line;
    }
    line.help = usageHoverHelp(quota, viewing);
    // Either a row for each window that the policy lets through, or one for the tightest, whose
    // accessibility text sums up the whole quota. Without a tightest window there are no rows.
    if (viewing.showWindows) {
        for (const QuotaWindow &window : windows(quota))
            line.rows << rowOf(window, revealedAccessibilityLabel(line.name, window));
    } else if (const auto tightest = tightestWindow(quota)) {
        line.rows << rowOf(*tightest, accessibilitySummary(quota));
    }
    // Both texts come from the same facts: the compact one is shown, the full one with year and
    // "resets" is its help.
    if (UsageStripLayout::showsContextLine(quota, {})) {
        line.caption =
            QuotaBillingDetail::compactLine(quota.billing, viewing.locale, viewing.timeZone).value_or(QString());
        line.captionHelp =
            QuotaBillingDetail::line(quota.billing, viewing.locale, viewing.timeZone).value_or(QString());
    }
    return line;
}

#include "moc_QuotaLine.cpp"
