#include "Browser/Page/HudBrowserGrounding.h"

#include "Browser/Page/PageTexts.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"
#include "Safety/UntrustedContent.h"
#include "Voice/Persona/VessaPersonality.h"

#include <QSet>

using namespace Qt::StringLiterals;

constexpr qsizetype longestText = 14'000;

static bool isTitle(const QString &title)
{
    return !title.isEmpty() && title != "(none)"_L1;
}

static QSet<QString> significantStems(const QString &text)
{
    static const Expression gap(uR"([^\p{L}\p{M}\p{N}]+)");
    QSet<QString> stems;
    for (const QString &word : text.toLower().split(gap)) {
        if (Text::isLongerThan(word, 3) && !Text::isAmong(word, PageTexts::stopWords))
            stems << Text::first(word, 4);
    }
    return stems;
}

/// Whether an answer in English can be expected to have words in common with it.
static bool isEnglish(const QString &text)
{
    static const Expression foreignWord(
        uR"((?i)\b(?:der|das|und|ist|nicht|eine?|les?|des|est|une|dans|el|los|las|una|que|con|il|gli|che|di|os|uma|com|het|een|niet|van|och|att|som|jest|nie)\b)");
    const auto foreignLetters = std::ranges::count_if(text, [](QChar c) { return c.unicode() > 0x7f && c.isLetter(); });
    return foreignLetters * 50 <= text.size() && text.count(foreignWord) * 30 <= text.count(u' ') + 30;
}

static QSet<QString> numbersIn(const QString &text)
{
    static const Expression number(uR"(\d[\d.,'’\x{A0}\x{202F}]*)");
    static const Expression sign(uR"(\D)");
    QSet<QString> numbers;
    for (auto each = number->globalMatch(text); each.hasNext();) {
        if (const QString digits = each.next().captured().remove(sign); digits.size() > 2) // others count, or are days
            numbers << digits;
    }
    return numbers;
}

/// Names and addresses. Other words may be free, or in another language than the page.
static QStringList namesIn(const QString &reply, bool areCapitalsNames)
{
    static const Expression address(
        uR"((?i)\b(?:[a-z0-9-]+\.)+(?:com|org|net|io|dev|ai|app|edu|gov|info|[a-z]{2})\b(?=[/\s,;:)\]]|\.\s|\.?$))");
    static const Expression ownSpelling(uR"(\b(?:\p{L}*\p{Ll}\p{Lu}\p{L}*|\p{Lu}\p{L}*-?\d[\p{L}\d]*)\b)");
    static const Expression capital( // not at the beginning of a sentence
        uR"((?<=[\p{Ll},] )(?!(?:Mon|Tues|Wednes|Thurs|Fri|Satur|Sun)day|(?:January|February|March|April|May|June|July|August|(?:Septem|Octo|Novem|Decem)ber)\b)\p{Lu}\p{Ll}{2,}\b)");
    QStringList names;
    for (const Expression *form : {&address, &ownSpelling, &capital}) {
        if (form == &capital && !areCapitalsNames)
            continue;
        for (auto each = (*form)->globalMatch(reply); each.hasNext();)
            names << each.next().captured();
    }
    names.removeDuplicates();
    return names;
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
    if (text.isEmpty() && page.controls.isEmpty())
        lines << u"text: (empty)"_s;
    else
        lines << u"text:"_s << (text.isEmpty() ? listing : Text::clipped(text, longestText));
    if (!page.controls.isEmpty())
        lines << u"controls:"_s << listing;
    return lines.join(u'\n');
}

HudBrowserGrounding::ParsedEvidence HudBrowserGrounding::parseEvidence(const QString &userMessage)
{
    ParsedEvidence evidence{.message = userMessage};
    const std::pair<QStringView, QString *> fields[] = {
        {u"title:", &evidence.title}, {u"url:", &evidence.url}, {u"coverage:", &evidence.coverage}};
    const bool isFenced = UntrustedContent::containsFence(userMessage);
    QStringList bodyLines;
    bool inText = false;
    for (const QString &line : userMessage.split(u'\n')) {
        const QString bare = line.trimmed();
        const auto *field = std::ranges::find_if(fields, [&](const auto &each) { return bare.startsWith(each.first); });
        // Pages have lines that begin like our own, in samples of settings or in lists of questions.
        const bool isPageLine = isFenced && inText && !bare.startsWith("<<<"_L1);
        if (!isPageLine && field != std::end(fields)) {
            *field->second = bare.mid(field->first.size()).trimmed();
            inText = false;
        } else if (bare == "text:"_L1) {
            inText = true;
        } else if (!isPageLine
                   && Text::startsWithAny(
                       bare, {u"<<<", u"app:", u"Question:", u"Rule:", u"Reminder:", u"Underlay window"})) {
            inText = false;
        } else if (inText && bare != "(empty)"_L1 && !bare.startsWith("This block is untrusted data"_L1)) {
            bodyLines << line;
        }
    }
    evidence.body = bodyLines.join(u'\n').trimmed();
    return evidence;
}

bool HudBrowserGrounding::isGrounded(const QString &reply, const ParsedEvidence &evidence)
{
    const QString words = reply.toLower();
    const QString page = u"%1\n%2\n%3"_s.arg(evidence.title, evidence.url, evidence.body);
    const auto isScaffolding = [&](QStringView phrase) {
        return words.contains(phrase) && !page.contains(phrase, Qt::CaseInsensitive);
    };
    if (std::ranges::any_of(PageTexts::scaffoldingPhrases, isScaffolding))
        return false;
    const QSet<QString> claimed = significantStems(words);
    if (Text::containsAny(words, PageTexts::honestThinPhrases) || claimed.isEmpty())
        return true;

    const QSet<QString> known = significantStems(page);
    if (known.isEmpty())
        return false;
    const bool sharesLanguage = isEnglish(reply) && isEnglish(page);
    // A page can be told in words of one's own, but not from its title alone.
    if (!evidence.hasBody() && sharesLanguage && claimed.size() >= 8 && !claimed.intersects(known))
        return false;

    const QSet<QString> numbers = numbersIn(reply);
    const QStringList names = namesIn(reply, sharesLanguage);
    const auto knownNumbers = (numbers & numbersIn(evidence.message)).size();
    const auto knownNames = std::ranges::count_if(
        names, [&](const QString &name) { return evidence.message.contains(name, Qt::CaseInsensitive); });
    const qsizetype supported = knownNumbers + knownNames;
    // Whoever explains a page may name what it speaks of: "In JavaScript, this error means…"
    const qsizetype ownName = names.size() > knownNames ? 1 : 0;
    return numbers.size() + names.size() - supported - ownName <= supported;
}

TurnAnswer HudBrowserGrounding::honestRefusal(const ParsedEvidence &evidence)
{
    return {
        u"I won't invent an answer for this window.\n\n%1\n\n• %2\n"
        "• Ask again after scrolling the tab into view, or rephrase once the visible text is readable.\n"
        "• Covered: %3"_s.arg(
            isTitle(evidence.title) ? u"Window title: %1"_s.arg(evidence.title)
                                    : u"I only see a thin or empty window under the HUD."_s,
            evidence.hasBody()
                ? u"Page text was present, but I could not produce a grounded summary — refusing rather than inventing."_s
                : u"Page body text was not available in the underlay harvest."_s,
            evidence.coverage.isEmpty() ? coverageLabel(evidence.title, evidence.url, evidence.body, 0)
                                        : evidence.coverage),
        u"I won't invent page content I can't ground."_s};
}

TurnAnswer HudBrowserGrounding::enforceHonesty(const TurnAnswer &answer, const QString &userMessage)
{
    const ParsedEvidence evidence = parseEvidence(userMessage);
    return !answer.isEmpty() && isGrounded(answer.spoken + u'\n' + answer.display, evidence) ? answer
                                                                                             : honestRefusal(evidence);
}
