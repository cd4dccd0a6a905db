/*
 * A microphone reached through the sound server. The server object is shared: each opened input
 * holds it as well, so an input can outlive the microphone object that opened it.
 */
#pragma once

#include "Platform/Facilities/Microphone.h"

class SoundServer;

class PulseMicrophone : public Microphone
{
public:
    explicit PulseMicrophone(std::shared_ptr<SoundServer> server) : m_server(std::move(server)) {}

    Opened open(Request request) override;
    bool isKnownToBeAbsent() const override;
    void lookForDevice(std::function<void()> answered) override;
    QCoro::Task<std::optional<bool>> isHeardElsewhere(std::stop_token stop) override;
    /// There are no modes here: the desktop's sound settings come closest.
    void showModePicker(std::function<void(QString reason)> failed) override;

private:
    std::shared_ptr<SoundServer> m_server;
};
