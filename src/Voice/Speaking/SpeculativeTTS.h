#pragma once

#include <QString>

#include <memory>

class SpeechClip;

/// Synthesizes a reply's first sentence while the rest arrives. Only for turns that will be spoken, as the sentence goes
/// to the speech service. Main thread only.
namespace SpeculativeTTS {

void beginTurn();
void feed(const QString &piece);
/// To be called for a turn that calls tools, whose text so far is no answer, or whose answer will not be spoken.
void abandon();

/// The sentence, perhaps still growing; null if there is none.
std::unique_ptr<SpeechClip> takePrimed();

} // namespace SpeculativeTTS
