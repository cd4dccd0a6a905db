#pragma once

#include <QString>

/// The folder below which the program keeps its own files. Callers append "Brillhaven", and create what they need.
namespace BrillhavenAppSupport {

QString applicationSupportDirectory();

} // namespace BrillhavenAppSupport
