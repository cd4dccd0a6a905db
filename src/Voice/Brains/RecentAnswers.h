#pragma once

struct BrainConfig;

/// The brains that have lately given a real answer: some services count as online only then. Main thread only.
namespace RecentAnswers {

void note(const BrainConfig &brain);
void forget(const BrainConfig &brain);
bool has(const BrainConfig &brain);

} // namespace RecentAnswers
