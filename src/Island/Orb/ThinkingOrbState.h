#pragma once

#include <QObject>

/// The orb's moods. QML writes `ThinkingOrbStates.ThinkingOrbState.Working`.
namespace ThinkingOrbStates {
Q_NAMESPACE
Q_CLASSINFO("RegisterEnumClassesUnscoped", "false")

enum class ThinkingOrbState { None, Working, Searching, Listening, Breathing, Solving, Connecting };
Q_ENUM_NS(ThinkingOrbState)

/// How fast the spheres circle; 1 is the pace of work.
double speed(ThinkingOrbState state);
/// "Agent working"
QString label(ThinkingOrbState state);
/// "2 agents active — Agent working"
QString accessibilityLabel(ThinkingOrbState state, qsizetype agentCount);

} // namespace ThinkingOrbStates

using ThinkingOrbStates::ThinkingOrbState;
