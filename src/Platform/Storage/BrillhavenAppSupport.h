#pragma once

#include <QString>

#include <optional>

/// The folder below which the program keeps its own files. Whoever uses it appends "Brillhaven", and creates what
/// it needs.
namespace BrillhavenAppSupport {

/// Takes the place of the user's folder when set.
std::optional<QString> &testingApplicationSupportDirectory();

QString applicationSupportDirectory();

} // namespace BrillhavenAppSupport
