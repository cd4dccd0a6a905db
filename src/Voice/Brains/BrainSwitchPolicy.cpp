/*
 * Turns the state of the brain choice into labels, menu rows, chips and notes, and keeps the list
 * of recent choices. `current` is the common ground: the other views compare against its result to
 * tell what is active. Stored recents pass through `validRecents` before they are shown or
 * extended, so one with an unknown provider or no model doesn't get that far.
 */
#include "Voice/Brains/BrainSwitchPolicy.h"

#include "Platform/Text.h"
#include "Voice/Brains/BrainService.h"

using BrillhavenSettings::LLMProvider;
using namespace Qt::StringLiterals;

static QList<BrainChoice> validRecents(QList<BrainChoice> recents)
{
    recents.removeIf([](const BrainChoice &recent) {
        return recent.model.isEmpty() || !Cases::fromRawValue<LLMProvider>(recent.providerRaw);
    });
    return recents;
}

BrainChoice BrainSwitchPolicy::current(const BrainSwitchState &state)
{
    // Until a model is selected, the one that answers stands in for it.
    return {Cases::rawValue(state.provider),
            state.selectedModel.isEmpty() ? state.answeringModel : state.selectedModel};
}

QString BrainSwitchPolicy::activeLabel(const BrainSwitchState &state)
{
    const BrainChoice choice = current(state);
    return choice.model.isEmpty() || state.provider == LLMProvider::AppleFoundation ? Cases::label(state.provider)
                                                                                    : chipLabel(choice);
}

QString BrainSwitchPolicy::chipLabel(const BrainChoice &choice)
{
    const auto provider = Cases::fromRawValue<LLMProvider>(choice.providerRaw);
    // A provider that is no longer known still gets a label, from the model alone.
    return provider ? u"%1 · %2"_s.arg(BrainService::atStart(BrainService::asSet(*provider).name), choice.model)
                    : choice.model;
}

QList<BrainMenuRow> BrainSwitchPolicy::menuRows(const BrainSwitchState &state)
{
    using namespace BrainMenuRows;
    QList<BrainMenuRow> rows{Status{activeLabel(state)}, Separator()};
    for (const LLMProvider provider : BrainService::offered())
        rows.append(Provider{provider, provider == state.provider});

    const QList<BrainChoice> recents = validRecents(state.recents);
    if (!recents.isEmpty())
        rows.append(Separator());
    for (const BrainChoice &recent : recents)
        rows.append(Recent{recent, recent == current(state)});
    rows.append({Separator(), ChooseModel()});
    return rows;
}

QList<BrainChip> BrainSwitchPolicy::chips(const BrainSwitchState &state, qsizetype limit)
{
    const BrainChoice active = current(state);
    QList<BrainChoice> choices = validRecents(state.recents);
    // The active choice is added before the list is cut: with A active, recents B and C and a
    // limit of 2, the chips are A and B.
    if (!active.model.isEmpty() && !choices.contains(active))
        choices.prepend(active);

    QList<BrainChip> chips;
    for (const BrainChoice &choice : choices.mid(0, limit))
        chips.append({choice, choice == active});
    return chips;
}

std::optional<QString> BrainSwitchPolicy::mismatchNote(const BrainSwitchState &state)
{
    const QString chosen = current(state).model;
    // The Super Fast model comes first: if it differs from the chosen one, the note is about it,
    // whatever answered last. An empty name counts as none.
    if (const QString turbo = state.turboModel.value_or(QString()); !turbo.isEmpty() && turbo != chosen)
        return u"Super Fast answers with "_s + turbo;
    const QString answering = state.answeringModel.trimmed();
    // Nothing has answered yet, or the chosen model did: neither needs a note.
    if (answering.isEmpty() || answering == chosen)
        return std::nullopt;
    return u"Answering with "_s + answering;
}

QList<BrainChoice> BrainSwitchPolicy::recording(BrainChoice choice, const QList<BrainChoice> &recents, qsizetype cap)
{
    // Trimmed before it is compared, so that the same model with stray spaces doesn't become a
    // second entry.
    choice.model = choice.model.trimmed();
    if (choice.model.isEmpty() || Text::isLongerThan(choice.model, 128))
        return recents;
    QList<BrainChoice> newer = validRecents(recents);
    // Removing it first moves a known choice to the front instead of doubling it: B recorded into
    // A, B, C gives B, A, C. The cut to `cap` then drops the oldest.
    newer.removeAll(choice);
    newer.prepend(choice);
    return newer.mid(0, cap);
}
