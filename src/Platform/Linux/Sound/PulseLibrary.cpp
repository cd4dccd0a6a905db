/*
 * Looks up each function of the header's list under its name with pa_ in front; a single one that
 * is missing makes isLoaded false.
 */
#include "Platform/Linux/Sound/PulseLibrary.h"

#include <QLibrary>

using namespace Qt::StringLiterals;

const PulseLibrary &pulse()
{
    static const PulseLibrary functions = [] {
        QLibrary library(u"pulse"_s, 0);
        PulseLibrary found{.isLoaded = true};
#define PULSE_RESOLVE(name)                                                            \
    found.name = reinterpret_cast<decltype(found.name)>(library.resolve("pa_" #name)); \
    found.isLoaded &= found.name != nullptr;
        PULSE_FUNCTIONS(PULSE_RESOLVE)
#undef PULSE_RESOLVE
        return found;
    }();
    return functions;
}
