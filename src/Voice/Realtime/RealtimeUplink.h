#pragma once

#include "Platform/Facilities/Microphone.h"
#include "Voice/Realtime/ZuveZurezMicPipe.h"

#include <mutex>

class RealtimeSocket;

/// The microphone's way to the realtime server. There is no echo cancellation: only the gate keeps the assistant from
/// hearing itself. The microphone closes with this object.
class RealtimeUplink
{
public:
    /// Callbacks on the main thread, never after the end of the uplink, which they may cause.
    struct Listener
    {
        std::function<void(float)> onLevel;
        std::function<void(const QString &)> onWarning;
        std::function<void(const QString &reason)> onLost;
    };

    RealtimeUplink(const Clock &clock, Listener listener);
    ~RealtimeUplink();

    /// Opens the microphone. The sample rate, or a sentence that says why there is none.
    Result<double, QString> installCapture(Microphone &microphone);
    /// Sound goes to `socket`; null, as at first, closes the gate. After this call nothing more is handed to the former
    /// socket.
    void setGate(RealtimeSocket *socket);

private:
    void gather(std::span<const float> samples);
    void tell(std::function<void(const Listener &)> news);

    const std::shared_ptr<Listener> m_listener;
    std::mutex m_gateLock;
    RealtimeSocket *m_gate = nullptr;
    std::vector<float> m_gathered; ///< used by the audio thread only
    ZuveZurezMicPipe m_pipe;
    std::unique_ptr<AudioInput> m_input;
};
