#pragma once

#include <QString>

#include <memory>

class SpeechClip;

/// Synthesizes a reply's first sentence while the rest arrives. Only for turns that will be spoken, as the sentence goes
/// to the speech service. Main thread only.
namespace SpeculativeTTS {

void beginTurn();
void feed(const QString &piece);
/// For a turn that calls tools, so that what has come so far is not its answer, or whose answer will not be spoken.
void abandon();

/// The sentence, perhaps still growing; null if there is none.
std::unique_ptr<SpeechClip> takePrimed();

} // namespace SpeculativeTTS
