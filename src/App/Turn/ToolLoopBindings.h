#pragma once

#include "App/Turn/OpenQuestion.h"

class AppState;

/// What the tools of one question do with the application. Once the question is stopped, they leave the application
/// alone.
RivuderoToolLoop::Host toolLoopHost(AppState &app, const QString &workspace,
                                    const std::shared_ptr<OpenQuestion> &question);
/// For the tools of the realtime model, which has no question in the chat.
RivuderoToolLoop::Host toolLoopHost(AppState &app, const std::stop_token &stop);
