/*
 * Derives the names on the cards of a host application from chat messages, prompts and folder
 * names. A teammate's name found in the text comes first, and a label made from the folder is the
 * next choice. The same teammate lookup supplies the key by which several turns of one agent are
 * collapsed into one card. The functions share no state and work only on the values they are
 * given.
 */
#include "Sessions/Hosts/HostAppLabelPolicy.h"

#include "Platform/Expression.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/SessionOrder.h"

using namespace Qt::StringLiterals;
using namespace HostAppLabelPolicy;

// Names beyond this number are only counted, in parentSubtitle.
static constexpr qsizetype mostListedNames = 4;

static bool equalIgnoringCase(const QString &a, const QString &b)
{
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

static std::optional<QString> teammateOf(const AgentSession &card)
{
    // The messages are searched before the subtitle, which serves only when none of them names
    // anyone.
    const auto name = teammateName(card.recentMessages);
    return name ? name : teammateNameFromPrompt(card.subtitleText());
}

static std::optional<QString> projectLabel(const QString &cwd, const QString &houseDir, const QString &home)
{
    const QString folder = normalizedPath(cwd, home);
    const QString house = normalizedPath(houseDir, home);
    // With an empty house the prefix would be "/projects/" and match folders that have nothing to
    // do with it. For the house "/h/.crewhall", the folder "/h/.crewhall/projects/my_app/src"
    // leaves "my_app/src", whose first part becomes "My app".
    if (const QString projects = house + "/projects/"_L1; !house.isEmpty() && folder.startsWith(projects))
        return prettySlug(folder.sliced(projects.size()).section(u'/', 0, 0));
    if (Paths::lastComponent(folder).startsWith("crewhall-cli-"_L1))
        return u"Crewhall turn"_s;
    return {};
}

static QStringList uniquePreservingOrder(const QStringList &texts)
{
    QStringList unique;
    for (const QString &text : texts) {
        // Ignores case, so "Ada" and "ada" count once, in the spelling that came first.
        if (!unique.contains(text, Qt::CaseInsensitive))
            unique << text;
    }
    return unique;
}

static QString siblingKey(const AgentSession &card)
{
    const QString name = teammateOf(card).value_or(card.projectName).trimmed().toLower();
    // A card without any name falls back to its id, so that nameless cards of one tool don't merge
    // with each other. The source is part of the key, so the same teammate under two tools keeps
    // two cards.
    return card.source.toLower() + u'|' + (name.isEmpty() ? card.id : name);
}

static bool isLive(const AgentSession &card)
{
    return card.cliPid || card.isBusy();
}

QString HostAppLabelPolicy::normalizedPath(const QString &path, const QString &home)
{
    return Paths::standardized(path.trimmed(), home);
}

std::optional<QString> HostAppLabelPolicy::teammateNameFromPrompt(const QString &prompt)
{
    // The phrase may stand anywhere in the text. The capital keeps "You are a reviewer" from
    // giving a name, and a name has 2 to 16 letters.
    static const Expression address(uR"(You are ([A-Z][a-z]{1,15})(?:[,\s.]|$))");
    if (!prompt.contains(u'Y')) // most texts; far quicker than a match
        return {};
    const auto match = address->match(prompt);
    return match.hasMatch() ? std::optional(match.captured(1)) : std::nullopt;
}

std::optional<QString> HostAppLabelPolicy::firstHereName(const QString &reply)
{
    static const Expression greeting(uR"(^(?:Hi|Hey|Hello)?[\s,.\-—–]*([A-Z][a-z]{1,15}) here\b)");
    // Capitalized words that often stand before "here" without being names: "Look here" gives
    // none.
    static constexpr QStringView noNames[] = {u"Look", u"Click", u"See",  u"Wait", u"Stay", u"Come", u"Right", u"Left",
                                              u"Over", u"Down",  u"Back", u"From", u"When", u"What", u"This",  u"That"};
    const QString word = greeting->match(reply.trimmed()).captured(1);
    return word.isEmpty() || std::ranges::count(noNames, word) > 0 ? std::nullopt : std::optional(word);
}

std::optional<QString> HostAppLabelPolicy::teammateName(const QList<SessionChatMessage> &messages)
{
    for (const SessionChatMessage &message : messages) {
        if (const auto name = teammateNameFromPrompt(message.text))
            return name;
        // Only replies are searched for a greeting, while the "You are" phrase counts in messages
        // of either side. The first message that yields a name ends the search.
        if (const auto name = message.isUser ? std::nullopt : firstHereName(message.text))
            return name;
    }
    return {};
}

QString HostAppLabelPolicy::prettySlug(const QString &folderName)
{
    // Both separators are made one, and empty parts are skipped, so "my__app" gives single spaces.
    // A name made only of separators leaves no words and is returned unchanged.
    const QString words = QString(folderName).replace(u'_', u'-').split(u'-', Qt::SkipEmptyParts).join(u' ');
    if (words.isEmpty())
        return folderName;
    const QString initial = Text::first(words, 1);
    return initial.toUpper() + words.sliced(initial.size());
}

std::optional<ChildTitle> HostAppLabelPolicy::titledChild(const AgentSession &card, const QString &houseDir,
                                                          const QString &home)
{
    const auto label = projectLabel(card.cwd, houseDir, home);
    const QString project = card.projectName.trimmed();
    if (const auto name = teammateOf(card)) {
        const QString subtitle = label.value_or(project);
        // A subtitle that is blank or only repeats the teammate's name is left out.
        if (subtitle.isEmpty() || equalIgnoringCase(subtitle, *name))
            return ChildTitle{*name};
        return ChildTitle{*name, subtitle};
    }
    if (!label)
        return {};
    // A project name that equals the label or the last folder is not a name of its own and may be
    // replaced: "my_app" in "projects/my_app" becomes "My app", while "Billing" there stays.
    const bool hasOwnName = !project.isEmpty() && !equalIgnoringCase(project, *label)
        && !equalIgnoringCase(project, Paths::lastComponent(card.cwd));
    return hasOwnName ? std::nullopt : std::optional(ChildTitle{*label});
}

QString HostAppLabelPolicy::parentSubtitle(const QList<AgentSession> &children)
{
    QStringList teammates, models;
    for (const AgentSession &child : children) {
        if (const auto name = teammateName(child.recentMessages))
            teammates << *name;
        if (child.model)
            models << *child.model;
    }
    QStringList pieces{children.size() == 1 ? u"1 agent"_s : u"%1 agents"_s.arg(children.size())};
    if (const auto busy = std::ranges::count_if(children, &AgentSession::isBusy); busy > 0)
        pieces << u"%1 live"_s.arg(busy);
    // Models are listed only if no child has a teammate's name; the two are not mixed.
    const QStringList names = uniquePreservingOrder(teammates.isEmpty() ? models : teammates);
    if (!names.isEmpty())
        pieces << names.mid(0, mostListedNames).join(", "_L1);
    // Six names give four and then " +2". More than four names means the list of names was just
    // added, so the last piece is that list.
    if (names.size() > mostListedNames)
        pieces.last() += u" +%1"_s.arg(names.size() - mostListedNames);
    return pieces.join(u" · ");
}

QList<AgentSession> HostAppLabelPolicy::collapseSiblingTurns(const QList<AgentSession> &cards)
{
    // Runs parallel to kept: a key's position is also the position of its card.
    QStringList keys;
    QList<AgentSession> kept;
    for (const AgentSession &card : SessionOrder::newestFirst(cards)) {
        const QString key = siblingKey(card);
        if (const qsizetype place = keys.indexOf(key); place < 0) {
            keys << key;
            kept << card;
        } else if (isLive(card) && !isLive(kept.at(place))) {
            // Cards come newest first, so this is the newest live one. Once it is in place, older
            // live cards of the same key no longer pass the condition.
            kept[place] = card;
        }
    }
    return kept;
}
