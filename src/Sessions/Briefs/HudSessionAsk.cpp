#include "Sessions/Briefs/HudSessionAsk.h"

#include "Platform/Text.h"

std::optional<QString> HudSessionGrounding::extractUserAsk(const QString &underlayPayload)
{
    constexpr QStringView marker = u"\nUser: ";
    const qsizetype at = underlayPayload.lastIndexOf(marker);
    const QString ask = at < 0 ? QString() : underlayPayload.sliced(at + marker.size()).trimmed();
    return ask.isEmpty() ? std::nullopt : std::optional(ask);
}

bool HudSessionGrounding::looksLikeProjectAboutAsk(const QString &text)
{
    const QString ask = text.trimmed().toLower();
    const auto has = [&ask](std::initializer_list<QStringView> phrases) { return Text::containsAny(ask, phrases); };
    if (has({u"working on", u"progress", u"status", u"this week", u"last turn"}))
        return false;
    return has({u"what is this project", u"what's this project", u"whats this project", u"what is the project",
                u"what does this project", u"project about", u"what is brillhaven", u"what's brillhaven"})
        || (has({u"what is this", u"what's this", u"whats this"}) && has({u"about", u"app", u"product", u"repo"}))
        || (ask.startsWith(u"about ") && !Text::isLongerThan(ask, 79));
}
