/*
 * Turns the intent of a turn into lines of instructions for the brain. policyAddendum sets the
 * frame and calls actionBlock if the turn asks for action and its text isn't marked as maybe
 * someone else's. actionBlock looks up the tool and the wording of each action in AddendumTexts.
 * The intent itself stays as it is: withAction and actionBlock work on copies.
 */
#include "Agent/Intent/TurnIntent.h"

#include "Agent/Intent/AddendumTexts.h"
#include "Settings/CodingAgent.h"

using namespace Qt::StringLiterals;
using enum ActionHint;

constexpr qsizetype mostBullets = 6;

bool TurnIntent::opensAgentOrTerminal() const
{
    return has(OpenGrok) || has(OpenAgent) || has(OpenTerminal);
}

TurnIntent TurnIntent::withAction(ActionHint action) const
{
    TurnIntent intent = *this;
    intent.kinds.insert(IntentKind::Action);
    if (!has(action))
        intent.actions << action;
    return intent;
}

// A std::set is sorted, so the labels come in the order of the enum: Chat and Planning give
// planning, chat.
QStringList TurnIntent::kindLabels() const
{
    QStringList labels;
    for (const IntentKind kind : kinds)
        labels << Cases::rawValue(kind);
    return labels;
}

QStringList TurnIntent::actionLabels() const
{
    QStringList labels;
    for (const ActionHint action : actions)
        labels << Cases::rawValue(action);
    return labels;
}

static QStringList actionBlock(TurnIntent intent)
{
    // A plain go-ahead gets this text alone, without tool names; a second action or a tool named
    // outright leads to the full block.
    if (intent.saysGoAhead && intent.actions.size() == 1 && intent.explicitTools.isEmpty())
        return {AddendumTexts::goAhead.toString()};
    // Worked out before the removal, since the rule for HandOff below still needs it. HandOff,
    // OpenGrok and OpenTerminal become HandOff and OpenTerminal, and the openGrok rule drops out
    // as well.
    const bool opensAndDelegates = intent.has(HandOff) && intent.opensAgentOrTerminal();
    if (opensAndDelegates) // a brain that opens an agent first may give its order to a second one
        intent.actions.removeIf([](ActionHint action) { return action == OpenGrok || action == OpenAgent; });
    QStringList preferred = intent.explicitTools;
    QStringList bullets;
    for (const ActionHint action : intent.actions) {
        const AddendumTexts::Action &row = AddendumTexts::of(action);
        preferred << row.tool.toString();
        bullets << u"- %1 → `%2`"_s.arg(row.description, row.tool);
    }
    // Two actions may share a tool, or the user may have named it too.
    preferred.removeDuplicates();
    preferred.sort();

    QStringList lines{AddendumTexts::actionRequired.toString()};
    if (!preferred.isEmpty())
        lines << "Preferred tools: "_L1 + preferred.join(", "_L1);
    // Caps the bullets, not the tools: with eight actions, the line above names the tools of all,
    // but two descriptions are missing.
    lines << bullets.mid(0, mostBullets);

    const std::pair<bool, QStringView> rules[] = {
        {intent.has(OpenGrok), AddendumTexts::openGrok},
        {intent.has(OpenAgent), AddendumTexts::openAgent},
        {intent.has(ArrangeTerminals), AddendumTexts::arrange},
        {intent.has(HandOff), opensAndDelegates ? AddendumTexts::openAndDelegate : AddendumTexts::delegate},
        {intent.has(Notes), AddendumTexts::notes},
        {intent.has(Mail), AddendumTexts::mail},
        {intent.has(Calendar), AddendumTexts::calendar},
        {intent.has(Travel) || intent.has(IntentKind::Travel), AddendumTexts::travel},
    };
    for (const auto &[applies, rule] : rules) {
        if (applies)
            lines << rule.toString();
    }
    if (intent.has(IntentKind::Planning))
        lines << AddendumTexts::alsoPlanning.toString();
    lines << AddendumTexts::onlyOwnWords.toString();
    // Comes last, so that it goes over every line of the block.
    std::ranges::transform(lines, lines.begin(), CodingAgents::withLaterAgents);
    return lines;
}

static bool isGeneralQuestion(const TurnIntent &intent)
{
    using K = IntentKind;
    if (intent.kinds == std::set{K::Chat})
        return true;
    // Beside Chat, LiveResearch or Travel still passes, while Planning or any action doesn't.
    const auto isPresent = [&intent](K kind) { return intent.has(kind); };
    return intent.has(K::Chat) && !intent.asksForAction()
        && std::ranges::none_of(std::array{K::DayRecap, K::Content, K::Inventory, K::Planning, K::NewProject},
                                isPresent);
}

QString TurnIntent::policyAddendum() const
{
    QStringList lines{u"## INTENT POLICY (host — follow this turn)"_s, "kinds: "_L1 + kindLabels().join(", "_L1)};
    // Here neither the line on named tools nor the action block follows, so onlyOwnWords, which
    // actionBlock would otherwise bring, is added at this place.
    if (mayBeOthersText) {
        lines << AddendumTexts::onlyOwnWords.toString();
    } else if (!explicitTools.isEmpty()) {
        lines
            << u"EXPLICIT TOOLS NAMED BY USER — if he asks for it, call at least one of: %1. Do not answer from hot-brief/memory alone."_s
                   .arg(explicitTools.join(", "_L1));
    }
    if (asksForAction() && !mayBeOthersText)
        lines << actionBlock(*this);
    if (has(IntentKind::Content) || has(IntentKind::Inventory))
        lines << AddendumTexts::alsoAnswering.toString();
    // At most one of these three is added: the window comes before the general question, and that
    // before the project cue.
    if (mayActOnWindow && !has(Screen))
        lines << AddendumTexts::overWindow.toString();
    else if (isGeneralQuestion(*this))
        lines << AddendumTexts::generalQuestion.toString();
    else if (projectCue && !projectCue->isEmpty())
        lines << "Project cue: "_L1 + *projectCue;
    lines << "confidence: "_L1 + QString::number(confidence, 'f', 2);
    return lines.join(u'\n');
}
