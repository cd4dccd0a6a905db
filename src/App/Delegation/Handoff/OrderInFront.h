#pragma once

#include "Platform/KeyFocus.h"

struct KeyEvent;

/// While an order is typed, its agent's window is in front, under the user's hands. What he types next is not for that, and
/// an Escape meant for the chat still reaches it.
class OrderInFront : public QObject
{
public:
    OrderInFront();
    ~OrderInFront() override;

    void noteWindow(WindowId window);
    /// To where he was, if he hasn't turned elsewhere. The agent's window stays in front.
    void returnKeys() const;

private:
    void hear(KeyEvent &event);

    const KeyFocus::Place m_former;
    std::shared_ptr<void> m_kept;
    WindowId m_window = 0;
    bool m_hasTyped = false;
};
