#pragma once

#include <QString>

/// Stand-in: synthesizes a reply's first sentence while the rest arrives, once there is speech output.
namespace SpeculativeTTS {

inline void beginTurn() {}
inline void feed(const QString & /*piece*/) {}
/// The turn calls tools, so what has come so far is not its answer.
inline void abandon() {}

} // namespace SpeculativeTTS
