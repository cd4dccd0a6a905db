#pragma once

#include <QObject>

class AppState;

/// Lets dictation write to the island's chat and silence the assistant, for as long as this object lives.
class DictationWiring
{
public:
    explicit DictationWiring(AppState &app);
    ~DictationWiring();
    DictationWiring(const DictationWiring &) = delete;
    DictationWiring &operator=(const DictationWiring &) = delete;

private:
    QObject m_listener;
};
