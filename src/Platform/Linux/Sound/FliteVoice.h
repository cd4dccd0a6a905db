#pragma once

#include "Platform/Facilities/SystemVoice.h"

/// Flite's English voices, each loaded when it first speaks.
class FliteVoice : public SystemVoice
{
public:
    QByteArray synthesize(const QString &text, Gender gender) override;
};
