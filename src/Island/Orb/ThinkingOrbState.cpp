/*
 * Gives each mood of the orb its pace and its spoken label. Both live in one table, from which the
 * public functions read, so a new mood needs a single entry there.
 */
#include "Island/Orb/ThinkingOrbState.h"

using namespace Qt::StringLiterals;

namespace {

struct Mood
{
    double speed;
    QStringView label;
};

Mood moodOf(ThinkingOrbState state)
{
    // There is no default case, so a compiler that checks enum switches can report a mood without
    // an entry.
    switch (state) {
    case ThinkingOrbState::Working: return {1.0, u"Agent working"};
    case ThinkingOrbState::Searching: return {1.08, u"Agent searching"};
    case ThinkingOrbState::Listening: return {1.2, u"Agent listening"};
    case ThinkingOrbState::Breathing: return {0.88, u"Agent speaking"};
    case ThinkingOrbState::Solving: return {1.0, u"Agent solving"};
    case ThinkingOrbState::Connecting: return {1.08, u"Agent connecting"};
    case ThinkingOrbState::None: break;
    }
    // None moves at the pace of work and has an empty label.
    return {1.0, {}};
}

} // namespace

double ThinkingOrbStates::speed(ThinkingOrbState state)
{
    return moodOf(state).speed;
}

QString ThinkingOrbStates::label(ThinkingOrbState state)
{
    return moodOf(state).label.toString();
}

QString ThinkingOrbStates::accessibilityLabel(ThinkingOrbState state, qsizetype agentCount)
{
    if (agentCount == 0)
        return label(state);
    // One agent that searches gives "1 agent active — Agent searching". The last two texts go in
    // with one call, so a placeholder in the first would not be filled by the second.
    return u"%1 %2 active — %3"_s.arg(agentCount).arg(agentCount == 1 ? "agent"_L1 : "agents"_L1, label(state));
}

#include "moc_ThinkingOrbState.cpp"
