#pragma once

#include "Platform/Cases.h"

/// Stored and shown; no step of the clean-up depends on it.
enum class TranscriptEnhanceMode { Off, RulesOnly, RulesAndAI };
CASES(TranscriptEnhanceMode, {Off, u"off"}, {RulesOnly, u"rulesOnly"}, {RulesAndAI, u"rulesAndAI"})
