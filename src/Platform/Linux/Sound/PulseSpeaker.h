/*
 * Shares ownership of the sound server, so the server lives at least as long as each of its
 * speakers.
 */
#pragma once

#include "Platform/Facilities/Speaker.h"

class SoundServer;

class PulseSpeaker : public Speaker
{
public:
    explicit PulseSpeaker(std::shared_ptr<SoundServer> server) : m_server(std::move(server)) {}

    Opened open(Request request) override;

private:
    std::shared_ptr<SoundServer> m_server;
};
