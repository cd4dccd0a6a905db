#pragma once

#include "App/Turn/OpenQuestion.h"

class AppState;

/// What the tools of one question do with the application. Once it is stopped they no longer touch that.
RivuderoToolLoop::Host toolLoopHost(AppState &app, const QString &workspace,
                                    const std::shared_ptr<OpenQuestion> &question);
/// The same for those of the realtime model, which asks no question in the chat.
RivuderoToolLoop::Host toolLoopHost(AppState &app, const std::stop_token &stop);
