#pragma once

#include "Platform/Facilities/Sounds.h"

#include <memory>

class SoundServer;

/// Desktops share no set of sounds, so these are worked out.
class PulseSounds : public Sounds
{
public:
    explicit PulseSounds(std::shared_ptr<SoundServer> server) : m_server(std::move(server)) {}

    void play(Sound sound) override;

private:
    std::shared_ptr<SoundServer> m_server;
};
