#pragma once

struct BrainConfig;

/// Some services count as online only after a real answer to this key and model. Main thread only.
namespace RecentAnswers {

void note(const BrainConfig &brain);
void forget(const BrainConfig &brain);
bool has(const BrainConfig &brain);

} // namespace RecentAnswers
