#pragma once

#include "Platform/Facilities/Sounds.h"

#include <memory>

class SoundServer;

/// Computes the sounds, since desktops have no common set of them.
class PulseSounds : public Sounds
{
public:
    explicit PulseSounds(std::shared_ptr<SoundServer> server) : m_server(std::move(server)) {}

    void play(Sound sound) override;

private:
    std::shared_ptr<SoundServer> m_server;
};
