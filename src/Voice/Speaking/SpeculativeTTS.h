#pragma once

#include <QString>

#include <memory>

class SpeechClip;

/// Synthesizes a reply's first sentence while the rest arrives. Only for turns that will be spoken, as the sentence goes
/// to the speech service. Main thread only.
namespace SpeculativeTTS {

void beginTurn();
void feed(const QString &piece);
/// The turn calls tools, so what has come so far is not its answer.
void abandon();

/// The sentence, perhaps still growing; null if there is none.
std::unique_ptr<SpeechClip> takePrimed();

} // namespace SpeculativeTTS
