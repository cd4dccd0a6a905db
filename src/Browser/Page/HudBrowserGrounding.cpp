/*
 * Builds the evidence text about a browser window for the model, and replaces an answer that goes
 * beyond it when neither body text nor controls were read. `evidenceBlock` writes one field to a
 * line, and `coverageLabel` words how much was read. `enforceHonesty` later finds those lines
 * again in the user message by their names, so the two have to change together. `isGrounded` then
 * compares the words of the answer with those of the title and the address.
 */
#include "Browser/Page/HudBrowserGrounding.h"

#include "Browser/Page/PageTexts.h"
#include "Language/Utterance.h"
#include "Platform/Text.h"
#include "Voice/Persona/VessaPersonality.h"

#include <QSet>

using namespace Qt::StringLiterals;

constexpr qsizetype longestText = 14'000;
constexpr QStringView nothingRead = u"text: (empty)";

static bool isTitle(const QString &title)
{
    return !title.isEmpty() && title != "(none)"_L1;
}

static QSet<QString> significantWords(const QString &text)
{
    QStringList words = Utterance::wordsOf(text);
    words.removeIf([](const QString &word) { return word.size() < 4 || Text::isAmong(word, PageTexts::stopWords); });
    return {words.begin(), words.end()};
}

/// Over a page of which nothing else is known: whether the answer says so, or keeps to this title and address.
static bool isGrounded(const TurnAnswer &answer, const QString &title)
{
    // The phrase lists are in lower case with straight apostrophes, so the answer is brought to
    // that form before it is searched.
    const QString words = QString(answer.spoken + u'\n' + answer.display).toLower().replace(u'’', u'\'');
    if (Text::containsAny(words, PageTexts::scaffoldingPhrases))
        return false;
    const QSet<QString> claimed = significantWords(words), known = significantWords(title.toLower());
    if (Text::containsAny(words, PageTexts::honestThinPhrases) || claimed.isEmpty())
        return true;
    // `claimed` is not empty here, so the division holds. Of 20 claimed words, 3 known ones give
    // 0.15, which is refused once four of the others have five letters or more; 5 known ones give
    // 0.25, which is refused only from six such words on.
    const double supported = double((claimed & known).size()) / double(claimed.size());
    const auto unsupported =
        std::ranges::count_if(claimed - known, [](const QString &word) { return word.size() > 4; });
    if (known.isEmpty() || (unsupported >= 4 && supported < 0.18) || (unsupported >= 6 && supported < 0.28))
        return false;
    // An answer without a single known word passes only while it is short, with at most seven
    // claimed words.
    return supported > 0 || claimed.size() < 8;
}

QString HudBrowserGrounding::systemPrompt()
{
    VessaPersonality::repairLegacyVessaIdentityIfNeeded();
    return u"You are %1%2"_s.arg(VessaPersonality::currentName(), PageTexts::role);
}

QString HudBrowserGrounding::coverageLabel(const QString &title, const QString &url, const QString &text,
                                           qsizetype controlCount)
{
    QStringList parts;
    if (isTitle(title.trimmed()))
        parts << u"window title (%1 chars)"_s.arg(Text::count(title.trimmed()));
    if (!url.trimmed().isEmpty())
        parts << u"url"_s;
    const qsizetype length = Text::count(text.trimmed());
    // A text of 20000 characters gives "page text 14000 chars" and then "truncated"; 14000 is also
    // the limit to which `evidenceBlock` clips.
    parts << (length == 0 ? u"no page body text"_s : u"page text %1 chars"_s.arg(std::min(length, longestText)));
    if (length > longestText)
        parts << u"truncated"_s;
    if (controlCount > 0)
        parts << (controlCount == 1 ? u"1 control"_s : u"%1 controls"_s.arg(controlCount));
    return parts.join(u" · ");
}

QString HudBrowserGrounding::evidenceBlock(const QString &appName, const PageEvidence &page)
{
    const QString url = page.url.trimmed(), text = page.body.trimmed();
    const QString listing = HudSurfaceActPolicy::formatControls(page.controls);
    QStringList lines{"app: "_L1 + (appName.isEmpty() ? u"(unknown)"_s : appName),
                      "title: "_L1 + (page.title.isEmpty() ? u"(none)"_s : page.title)};
    if (!url.isEmpty())
        lines << "url: "_L1 + url;
    lines << "coverage: "_L1 + coverageLabel(page.title, url, text, page.controls.size());
    // Only here does the value stand on the same line as "text:", and nothing follows it.
    // `enforceHonesty` recognises an unread page by exactly that ending.
    if (text.isEmpty() && page.controls.isEmpty())
        lines << nothingRead.toString();
    else
        lines << u"text:"_s << (text.isEmpty() ? listing : Text::clipped(text, longestText));
    if (!page.controls.isEmpty())
        lines << u"controls:"_s << listing;
    return lines.join(u'\n');
}

TurnAnswer HudBrowserGrounding::enforceHonesty(const TurnAnswer &answer, const QString &userMessage)
{
    if (!userMessage.contains(u"\n%1\n<<<"_s.arg(nothingRead))) // the last line of the evidence
        return answer;
    // Takes the rest of the line after the first "title: " that begins a line, for example. A
    // field that was left out, as an empty url is, gives an empty string.
    const auto field = [&userMessage](QStringView name) {
        return userMessage.section(u"\n%1: "_s.arg(name), 1, 1).section(u'\n', 0, 0);
    };
    const QString title = field(u"title");
    if (isGrounded(answer, (isTitle(title) ? title : QString()) + u'\n' + field(u"url")))
        return answer;
    // Both values go into one `arg` call, so a "%2" within a window title is not taken for a
    // placeholder.
    return {u"I won't invent an answer for this window.\n\n%1\n\n"
            "• Page body text was not available in the underlay harvest.\n"
            "• Ask again after scrolling the tab into view, or rephrase once the visible text is readable.\n"
            "• Covered: %2"_s.arg(isTitle(title) ? u"Window title: %1"_s.arg(title)
                                                 : u"I only see a thin or empty window under the HUD."_s,
                                  field(u"coverage")),
            u"I won't invent page content I can't ground."_s};
}
