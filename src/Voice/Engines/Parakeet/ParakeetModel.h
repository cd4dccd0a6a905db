/*
 * Ties each model to the raw value that folder names are built from, and to its label.
 */
#pragma once

#include "Platform/Cases.h"

enum class ParakeetModel { Tdt06bV2, Tdt06bV3 };

CASES(ParakeetModel, {Tdt06bV2, u"tdt-0.6b-v2", u"Parakeet TDT 0.6B v2 (English) ⭐"},
      {Tdt06bV3, u"tdt-0.6b-v3", u"Parakeet TDT 0.6B v3 (Multilingual)"})
