/*
 * Builds the prompts that join the user's words to what is known of the window. Each function puts
 * window, page or session text inside a labelled fence and leaves the rules and the user's words
 * outside it, so a brain can tell evidence from request. The fixed wording comes from
 * UnderlayTexts. The grounded prompt also changes its rules with the amount of session history
 * there is.
 */
#include "Companion/Underlay/UnderlayPrompts.h"

#include "Companion/Underlay/UnderlayTexts.h"
#include "Platform/Text.h"
#include "Safety/UntrustedContent.h"
#include "Sessions/Briefs/HudSessionAsk.h"

using namespace Qt::StringLiterals;
using namespace UnderlayTexts;
using UntrustedContent::fence;

// A visible placeholder shows the brain that a detail is missing, where a blank might pass
// unnoticed.
static QString orElse(const QString &text, QStringView placeholder)
{
    return text.isEmpty() ? placeholder.toString() : text;
}

QString UnderlayPrompts::surfaceAction(const QString &userText, const QString &appName, const PageEvidence &page)
{
    const QString evidence =
        u"Visible text (canvas apps are often thin):\n%1\n\nVisible controls — learn these; do not invent others:\n%2"_s
            .arg(orElse(Text::clipped(page.body.trimmed(), 2400, 2400), u"(empty)"),
                 HudSurfaceActPolicy::formatControls(page.controls));
    const QString window = u"app: %1\ntitle: %2\nurl: %3"_s.arg(
        orElse(appName, u"(unknown)"), orElse(page.title, u"(none)"), orElse(page.url.trimmed(), u"(none)"));
    // All values go into one arg() call, which fills the places in a single pass; chained calls
    // would also replace a "%2" that happens to stand in the page or the user's words. No break is
    // needed before %4, because the rules begin with their own.
    return u"[HUD surface ACTION — Accessibility tools]\nThe user is looking at this window under the floating companion.\n\n"
           "%1\n\n%2\n\nUser request: %3%4"_s.arg(fence(u"window"_s, window), fence(u"web_page"_s, evidence), userText,
                                                  actionRules.arg(appName));
}

QString UnderlayPrompts::handOff(const QString &userText, const HudUnderlayContext &window,
                                 const QString &linkedSessionHistory)
{
    // The order matters: the rule speaks of the conversation "above" and of the linkedSession id,
    // which contextLine() supplies.
    return u"%1\n\n%2\n\n%3\n\nUser request: %4"_s.arg(fence(u"window"_s, window.contextLine()),
                                                       fence(u"message"_s, linkedSessionHistory.trimmed()), handOffRule,
                                                       userText);
}

QString UnderlayPrompts::besides(const QString &userText, const QString &appName, const PageEvidence &page)
{
    const QString window = HudBrowserGrounding::evidenceBlock(appName, page);
    return u"%1\n\n%2\n\nUser request: %3"_s.arg(fence(u"window"_s, window), besidesRule, userText);
}

QString UnderlayPrompts::page(const QString &userText, const QString &appName, const PageEvidence &page)
{
    // The rule stands last because it refers to the evidence above it.
    return u"Question: %1\n\nUnderlay window evidence:\n%2\n\n%3"_s.arg(
        userText, fence(u"web_page"_s, HudBrowserGrounding::evidenceBlock(appName, page)), pageRule);
}

QString HudSessionGrounding::groundedPrompt(const QString &userText, const HudUnderlayContext &window,
                                            const QString &linkedSessionHistory)
{
    const QString history = linkedSessionHistory.trimmed();
    // The defaults serve an empty history.
    QString section = noHistory.toString(), rules = titleOnlyRules.toString();
    // These openings mark a notice that nothing was found, not a transcript. It is still shown,
    // but the rules stay those for a title alone.
    if (Text::startsWithAny(history, {u"No session matched", u"(no "})) {
        section = u"## Linked session history\n%1\n\n%2"_s.arg(fence(u"message"_s, history), thinHistoryNote);
    } else if (!history.isEmpty()) {
        section = u"## Linked session history (PRIMARY evidence for this terminal/window)\n%1\n\n%2"_s.arg(
            fence(u"message"_s, history), historyNote);
        // Only a real transcript brings the rules that rely on history; a question about the
        // project itself swaps just the second rule.
        rules = u"%1%2"_s.arg(looksLikeProjectAboutAsk(userText) ? aboutRule : historyRule, sessionRules);
    }
    // A title may be a mail's subject, or the command that runs in a terminal, keys and all.
    const QString names = u"%1\nchip=%2\ntitleFull=%3"_s.arg(window.contextLine(), window.chipLabel(),
                                                             orElse(window.windowTitle.trimmed(), u"(none)"));
    // thisWindowOnly is repeated after the fence, since the copy within contextLine() lies inside
    // it, where text counts as data.
    return u"[Floating Vessa underlay — EVIDENCE ONLY. Do not invent progress.]\n%1\n\n%2\n\n%3%4\n\nUser: %5"_s.arg(
        fence(u"window"_s, names) + u'\n' + thisWindowOnly.toString(), section, rulesOpening, rules, userText);
}
