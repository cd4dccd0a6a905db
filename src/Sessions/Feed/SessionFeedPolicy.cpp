/*
 * Flattens the sections of sessions into one list of rows, from top to bottom. A Composer serves a
 * single call: compose() lays down the run panel, the sections, the hidden entries and the history
 * button, and the sections are taken apart into stacks, then into cards, chips and workspaces.
 * Each row passes through add(), which gives it an id and appends it to the shared list. Gaps and
 * opacity are corrected afterwards on rows already appended, so these steps depend on the order of
 * the calls.
 */
#include "Sessions/Feed/SessionFeedPolicy.h"

#include "Sessions/Feed/StackFolds.h"
#include "Sessions/Stores/SessionIslandPrefsPolicy.h"

using namespace Qt::StringLiterals;
using SessionFeedRows::Kind;

namespace {

constexpr int gapBetweenStacks = 6;
constexpr int gapInStack = 4;
constexpr double secondaryOpacity = 0.97;
/// Any fainter, and the lines of a saved card stand out less than 3 to 1 from what is behind them.
constexpr double savedOpacity = 0.94;

// The number of the kind keeps apart rows that share a name, such as the chip and the fold button
// of one stack. A card of session "abc" gets "3:abc".
QString rowId(Kind kind, const QString &name)
{
    return QString::number(int(kind)) + u':' + name;
}

bool stackHasAny(const SessionCardStack &stack, const QSet<QString> &ids)
{
    return std::ranges::any_of(stack.subagents, [&ids](const AgentSession &card) { return ids.contains(card.id); });
}

// A parent alone decides: a primary sub-agent below a parent that isn't primary does not emphasize
// the stack. Without a parent, one primary sub-agent is enough.
bool stackIsPrimary(const SessionCardStack &stack, const QSet<QString> &primary)
{
    return stack.parent ? primary.contains(stack.parent->id) : stackHasAny(stack, primary);
}

// Other than for primary, one live sub-agent counts even if the parent has ended.
bool stackIsLive(const SessionCardStack &stack, const QSet<QString> &live)
{
    return (stack.parent && live.contains(stack.parent->id)) || stackHasAny(stack, live);
}

class Composer
{
public:
    explicit Composer(const SessionFeedPolicy::Inputs &inputs) : m_inputs(inputs) {}

    QList<SessionFeedRow> compose()
    {
        const SessionIslandPrefs::Snapshot &prefs = m_inputs.prefs;
        add(Kind::RunPanel, {}, QVariant()); // also without a run: the panel then shrinks to no height by itself
        // Without a run the panel has no height, and a gap below it would push the list down.
        if (!m_inputs.showsRun)
            m_rows.last().gapBelow = 0;
        if (m_inputs.visible.isEmpty() && !m_inputs.showsRun) {
            add(Kind::EmptyLine, {},
                prefs.hiddenIds.isEmpty() && prefs.hiddenProjects.isEmpty()
                    ? u"Start claude or codex in a terminal, and it appears here."_s
                    : u"No visible sessions — some are hidden"_s);
        }
        addSections();
        // Asks the preferences and not the hidden sessions found, so the row also stands for ids
        // that no longer have a session.
        if (!prefs.hiddenIds.isEmpty() || !prefs.hiddenProjects.isEmpty())
            add(Kind::Hidden, {}, HiddenSessions::of(m_inputs.hidden, prefs, m_inputs.visible));
        add(Kind::History, {}, m_inputs.history);
        m_rows.last().gapBelow = 0;
        return m_rows;
    }

private:
    // How a stack looks as a whole. Its cards take over the emphasis, but members are judged stale
    // one by one.
    struct Look
    {
        bool emphasized = false;
        bool stale = false;
    };

    /// Rows of one kind and name are numbered: a card may stand in two sections.
    void add(Kind kind, const QString &name, const auto &content)
    {
        // The count is kept under the plain id and read before it is raised. The first row stays
        // "3:abc", the second becomes "1#3:abc", the third "2#3:abc"; cardRowId() relies on the
        // first being left plain.
        QString id = rowId(kind, name);
        if (const int before = m_uses[id]++)
            id.prepend(QString::number(before) + u'#');
        m_rows << SessionFeedRow{id, kind, QVariant::fromValue(content), gapBetweenStacks};
    }

    void addSections()
    {
        for (const SessionGroup &section : m_inputs.sections) {
            if (!section.header.isEmpty())
                add(Kind::Heading, {}, section.header);
            for (const SessionCardStack &stack :
                 sessionCardStacks(section.sessions, m_inputs.visible, m_inputs.home, m_inputs.waiting))
                addStack(stack);
        }
    }

    void addStack(const SessionCardStack &stack)
    {
        const Look look{stackIsPrimary(stack, m_inputs.primary), !stackIsLive(stack, m_inputs.live)};
        // Remembers where the stack begins, as the number of rows it adds depends on what is
        // folded.
        const qsizetype first = m_rows.size();
        if (stack.parent)
            addCard(*stack.parent, look);
        if (stack.velmoraBotGroup)
            addWorkspace(stack, *stack.velmoraBotGroup, look);
        else if (!stack.subagents.isEmpty())
            addSubagents(stack, look);

        for (qsizetype row = first; row < m_rows.size(); ++row) {
            // Stale comes before emphasized: a stack that is both gets 0.94, not 1. All rows of
            // the stack share this value, even a live card's neighbours.
            m_rows[row].opacity = look.stale ? savedOpacity : look.emphasized ? 1 : secondaryOpacity;
            m_rows[row].gapBelow = gapInStack;
        }
        // The loop gave the last row the narrow gap too; this one separates the stack from what
        // follows.
        m_rows.last().gapBelow = gapBetweenStacks;
    }

    // Takes the stack by value, since the waiting sub-agents are removed from it below. Of five
    // sub-agents with two waiting, a folded stack shows two cards and a chip for the other three.
    void addSubagents(SessionCardStack stack, Look look)
    {
        if (m_inputs.expandedStacks.contains(stack.id)) {
            addMembers(stack.subagents, look);
            add(Kind::Fold, stack.id, FoldButton::of(stack));
            return;
        }
        const auto waits = [this](const AgentSession &card) { return m_inputs.waiting.contains(card.id); };
        QList<AgentSession> waiting; // not to be folded away
        std::ranges::copy_if(stack.subagents, std::back_inserter(waiting), waits);
        addMembers(waiting, look);
        // Must follow the copying above and precede the chip, whose counts, pips and title are
        // taken from what remains. If all were waiting, nothing is left to fold and no chip is
        // added.
        stack.subagents.removeIf(waits);
        if (stack.subagents.isEmpty())
            return;
        SubagentsChip chip = SubagentsChip::of(
            stack, SessionIslandPrefsPolicy::displayTitle(stack.subagents.first(), m_inputs.prefs.customTitles));
        chip.emphasized = look.emphasized;
        chip.stale = look.stale;
        add(Kind::Chip, stack.id, chip);
    }

    void addWorkspace(const SessionCardStack &stack, const VelmoraBotGroupingPolicy::Group &group, Look look)
    {
        WorkspaceHeader header = WorkspaceHeader::of(group, m_inputs.expandedStacks.contains(stack.id));
        header.emphasized = look.emphasized;
        add(Kind::Workspace, stack.id, header);
        if (!header.expanded)
            return;
        // The headings of all sections are added under the same stack id; add() numbers them, so
        // their row ids still differ.
        for (const VelmoraBotGroupingPolicy::Section &section : VelmoraBotGroupingPolicy::sections(group.sessions)) {
            add(Kind::WorkspaceHeading, stack.id,
                u"%1 (%2) · %3 working"_s.arg(Cases::rawValue(section.category))
                    .arg(section.sessions.size())
                    .arg(section.liveCount()));
            addMembers(section.sessions, look);
        }
        add(Kind::Fold, stack.id, FoldButton::of(stack));
    }

    void addMembers(const QList<AgentSession> &sessions, Look look)
    {
        for (const AgentSession &session : sessions)
            addCard(session, {look.emphasized, !m_inputs.live.contains(session.id)});
    }

    void addCard(const AgentSession &session, Look look)
    {
        // The callback leaves out emphasis and staleness, which depend on the stack. It has to be
        // set: calling an empty std::function throws.
        SessionCard card = m_inputs.card(session);
        card.emphasized = look.emphasized;
        card.stale = look.stale;
        add(Kind::Card, session.id, card);
    }

    // Only a reference, so the inputs must outlive the composer. rows() uses it within one
    // expression.
    const SessionFeedPolicy::Inputs &m_inputs;
    QList<SessionFeedRow> m_rows;
    QHash<QString, int> m_uses;
};

} // namespace

QList<SessionFeedRow> SessionFeedPolicy::rows(const Inputs &inputs)
{
    return Composer(inputs).compose();
}

QString SessionFeedPolicy::cardRowId(const QString &sessionId)
{
    return rowId(Kind::Card, sessionId);
}
