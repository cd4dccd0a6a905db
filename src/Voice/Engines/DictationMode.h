#pragma once

#include "Platform/Cases.h"

/// What is done with the words that were heard.
enum class DictationMode { Transcribe, Articulate, Translate, Rewrite };

CASES(DictationMode, {Transcribe, u"transcribe"}, {Articulate, u"articulate"}, {Translate, u"translate"},
      {Rewrite, u"rewrite"})
