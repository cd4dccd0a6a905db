#pragma once

#include "Platform/Cases.h"

/// An application that runs several agents, and that the island shows as one card above theirs.
enum class SessionHostApp { Crewhall, Herdr };
CASES(SessionHostApp, {Crewhall, u"crewhall", u"Crewhall"}, {Herdr, u"herdr", u"Herdr"})
