#include "Language/PhraseWords.h"

#include "Language/Phrase.h"
#include "Settings/CodingAgent.h"

#include <map>

using namespace Qt::StringLiterals;

namespace {

struct List
{
    QStringView name;
    QStringView words; ///< a form
};

constexpr List lists[] = {
    {u"machine", u"mac|computer|machine|laptop|pc|box|host|system"},
    {u"asks", u"what|when|where|who|which|whose|why|how|was|wann|wo|wer|welche[r|s|n|m]|warum|wieso|wie"},
    {u"whats", u"what('s|s| is)"},
    {u"weekday", u"(mon|tues|wednes|thurs|fri|satur|sun)day"},
    {u"control", u"button[s]|field[s]|check-box[es]|menu[s]|menu item[s]|tab[s]|link[s]|control[s]|dropdown[s]"},
    {u"media", u"music|song[s]|track[s]|playlist|podcast|album|radio|video|playback|musik|lied|titel"},
    {u"agent-windows", u"terminals|tabs|sessions|agents|(terminal|shell|agent) windows"},
    {u"number", u"one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve"},
};

/// What has no words of its own.
constexpr List patterns[] = {
    {u"digits", uR"(\d+)"},
    {u"rest", uR"([^,;.!?\n]*)"}, // of the clause
    {u"path", uR"([~/]\w\S*|\S+/\S+|[\w-]+\.[a-z]\w{0,4}\b)"},
    {u"url", uR"(https?://\S+)"},
    {u"address", uR"(www\.\S+|[\w-]+(?:\.[\w-]+)*\.(?:com|org|io|dev|net|de|app)\b\S*)"},
    {u"some",
     uR"((?:(?:me|us|an?|the|my|our|your|any|some|all|this|that|new|another|second|fresh|next|last|latest|quick|short|unread)\s+)*)"},
    // "Send an email{itself}" is in "send an email to Ann", but not in "send an email validator".
    {u"itself",
     uR"((?=\s*(?:$|[.,:;!?])|\s+(?:to|from|about|for|of|that|which|saying|with|and|or|in|on|at|by|called|titled|named|please|now|today|tomorrow|this|next|again)\b))"},
};

QString namesOfAgents(bool withEverydayWords)
{
    QStringList names;
    for (const LiveAgentKind kind : CodingAgents::supported) {
        if (withEverydayWords || (kind != LiveAgentKind::Cursor && kind != LiveAgentKind::Pi))
            names << CodingAgents::of(kind).queryTokens + CodingAgents::of(kind).misheardAs;
    }
    names.removeAll(u"open grok"_s); // asks to open Grok
    std::ranges::sort(names, std::ranges::greater(), &QString::size);
    return names.join(u'|');
}

std::map<QString, QString> allPatterns()
{
    std::map<QString, QString> all;
    for (const auto &[name, words] : lists)
        all[name.toString()] = Phrase::pattern(u"(%1)"_s.arg(words));
    for (const auto &[name, pattern] : patterns)
        all[name.toString()] = pattern.toString();
    all[u"agent"_s] = Phrase::pattern(u"(%1)"_s.arg(namesOfAgents(true)));
    // "Cursor" and "pi" are words too.
    all[u"surely-agent"_s] = Phrase::pattern(u"(%1)"_s.arg(namesOfAgents(false)));
    return all;
}

} // namespace

QString PhraseWords::pattern(const QString &name)
{
    static const auto &all = *new std::map(allPatterns()); // background work may still read while the process ends
    const auto found = all.find(name);
    return found == all.end() ? QString() : found->second;
}

QString PhraseWords::quoted(const QString &text)
{
    QString form;
    for (const QChar character : text) {
        if (u"[]|(){}!…-\\"_s.contains(character))
            form += u'\\';
        form += character;
    }
    return form;
}
