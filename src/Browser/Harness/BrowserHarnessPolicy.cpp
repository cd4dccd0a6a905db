/*
 * Holds the text of the terms for browser control and sorts tasks by their wording. Both tests
 * lower the case of the text and look for fixed English phrases; the destructive one first cuts
 * out what the task forbids. They keep no state and only return an answer, so acting on it is up
 * to the caller.
 */
#include "Browser/Harness/BrowserHarnessPolicy.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

// Compared with lower-case text, so entries must be in lower case. The blank at the end of some
// keeps longer words out: "pay " does not occur in "payment".
constexpr QStringView destructivePhrases[] = {
    u"delete",      u"trash",           u"remove all", u"empty spam", u"clear spam",
    u"permanently", u"unsubscribe all", u"send email", u"send the",   u"purchase",
    u"buy ",        u"checkout",        u"pay ",       u"transfer",   u"wire "};
constexpr QStringView multiStepPhrases[] = {
    u"multi",  u"research",       u"tour",           u"trending",  u"hacker news", u"wikipedia",
    u"github", u"compare",        u"then ",          u" and then", u"complex",     u"demo",
    u"scroll", u"flight_compare", u"flight compare", u"kayak",     u"momondo",     u"google flights"};

QString BrowserHarnessPolicy::termsBody()
{
    return u"Browser control (Beta) lets Brillhaven attach to Chrome/Chromium via remote debugging and click, type, and navigate on your behalf — including sites you are logged into (e.g. Gmail).\n"
           "\n"
           "You understand and agree:\n"
           "• This is optional and off by default. You can turn it off anytime in Settings → Advanced → Guardrails.\n"
           "• You must use Chrome or Chromium with remote debugging allowed (Firefox is not supported for control).\n"
           "• The agent can make mistakes. Destructive actions (delete, send, purchase, transfer) require an extra confirm.\n"
           "• You are responsible for actions taken in your browser after you enable this.\n"
           "• Tasks use your configured AI brain/API keys and may consume tokens.\n"
           "• Brillhaven and authors are not liable for data loss, mistaken clicks, or third-party site changes.\n"
           "• This feature is Beta; reliability is not guaranteed.\n"
           "\n"
           "By accepting, you enable browser control for this computer under these terms (version %1)."_s.arg(
               termsVersion);
}

bool BrowserHarnessPolicy::isDestructiveBrowserTask(const QString &text)
{
    // This expression and the test for spam are also in browser_task.py, which clears the folder: it must clear none
    // that passes here.
    static const Expression negatedClause(uR"(\b(do not|don't|dont|never|no)\b[^.!\n]{0,48})");
    // Cuts from the negation through at most 48 more characters, stopping before a full stop,
    // exclamation mark or line break. "Don't delete anything. Buy milk" becomes " . buy milk",
    // which still counts because of "buy ".
    const QString asked = text.toLower().replace(negatedClause, u" "_s);
    // The two words may stand apart and in either order: "empty my junk folder" is caught here,
    // though none of the phrases above occurs in it.
    const bool clearsSpam = Text::containsAny(asked, {u"spam", u"junk"})
        && Text::containsAny(asked, {u"delete", u"clear", u"empty", u"remove", u"trash"});
    return clearsSpam || Text::containsAny(asked, destructivePhrases);
}

bool BrowserHarnessPolicy::looksLikeMultiStepTask(const QString &text)
{
    // Negations are not cut out here, so "don't scroll" counts as well.
    return Text::containsAny(text.toLower(), multiStepPhrases);
}
