#pragma once

#include "Agent/Tools/ToolHost.h"

#include <stop_token>

class AppState;

/// What the tools of one turn do with the application. Once `stop` is requested they no longer touch it. Without the
/// user's `question` his latest words count as it.
RivuderoToolLoop::Host toolLoopHost(AppState &app, const QString &workspace, const std::stop_token &stop,
                                    RivuderoToolLoop::Host::Caller caller = RivuderoToolLoop::Host::Caller::Turn,
                                    const std::optional<QString> &question = {});
