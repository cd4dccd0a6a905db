#pragma once

struct BrainConfig;

/// Remembers the keys and sign-ins that a provider has refused: that one is there says nothing then.
namespace RefusedKeys {

/// What this answer to a request with the brain's key says of that key. 0 is no answer.
void note(const BrainConfig &brain, int status);
bool contains(const BrainConfig &brain);

} // namespace RefusedKeys
