#pragma once

struct BrainConfig;

/// Claude counts as online only after a real answer to this key and model. Main thread only.
namespace ClaudeVerification {

void noteAnswer(const BrainConfig &brain);
void noteRefusal(const BrainConfig &brain);
bool hasAnsweredRecently(const BrainConfig &brain);

} // namespace ClaudeVerification
