#pragma once

#include <pulse/pulseaudio.h>

// clang-format off
#define PULSE_FUNCTIONS(F) \
    F(threaded_mainloop_new) F(threaded_mainloop_start) F(threaded_mainloop_stop) F(threaded_mainloop_free) \
    F(threaded_mainloop_lock) F(threaded_mainloop_unlock) F(threaded_mainloop_get_api) \
    F(context_new) F(context_connect) F(context_disconnect) F(context_unref) F(context_get_state) \
    F(context_set_state_callback) F(context_set_subscribe_callback) F(context_subscribe) \
    F(context_get_source_info_by_name) F(context_get_source_info_list) F(context_get_source_output_info_list) \
    F(context_get_index) F(proplist_gets) F(operation_unref) \
    F(stream_new) F(stream_unref) F(stream_disconnect) F(stream_get_state) F(stream_set_state_callback) \
    F(stream_connect_record) F(stream_set_read_callback) F(stream_peek) F(stream_drop) \
    F(stream_connect_playback) F(stream_write) F(stream_drain) F(stream_set_write_callback) \
    F(stream_get_time) F(stream_get_device_name)
// clang-format on

/// The client library of PulseAudio, which PipeWire serves too. Linking it would slow every start of the program.
struct PulseLibrary
{
#define PULSE_MEMBER(name) decltype(&pa_##name) name = nullptr;
    PULSE_FUNCTIONS(PULSE_MEMBER)
#undef PULSE_MEMBER

    bool isLoaded = false;
};

/// Loads the library at the first call.
const PulseLibrary &pulse();
