#pragma once

#include "Platform/Linux/XConnection.h"
#include "Platform/Linux/XKeyStrokes.h"

#include <QAbstractNativeEventFilter>

/// Hears the X server's raw input events. Nothing is grabbed, so every key still reaches the program in front.
class XKeys : public XKeyStrokes, private QAbstractNativeEventFilter
{
public:
    XKeys(std::shared_ptr<XConnection> x, Clock &clock);

private:
    void selectRawEvents();
    void adoptHeldKeys();
    void handle(const xcb_generic_event_t &event);
    bool nativeEventFilter(const QByteArray &type, void *message, qintptr *result) override;

    std::shared_ptr<XConnection> m_x;
    quint8 m_inputExtension = 0;
};
