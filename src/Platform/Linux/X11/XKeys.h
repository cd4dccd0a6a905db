#pragma once

#include "Platform/Linux/X11/XCharacterKeys.h"
#include "Platform/Linux/X11/XConnection.h"
#include "Platform/Linux/X11/XKeyGrabs.h"
#include "Platform/Linux/X11/XKeyStrokes.h"
#include "Platform/Linux/X11/XMeantKeys.h"
#include "Platform/Linux/X11/XWayBack.h"

#include <QAbstractNativeEventFilter>

#include <mutex>

/// Hears the X server's raw input events. Each key still reaches the program in front, unless it is reserved or kept.
class XKeys : public XKeyStrokes, private QAbstractNativeEventFilter
{
public:
    XKeys(std::shared_ptr<XConnection> x, Clock &clock);

    void catchUp() override { m_x->catchUp(); }
    bool postChord(const QList<KeyCode> &chord) override;
    bool postCharacter(char32_t character, const QList<KeyCode> &modifiers, quint32 window = 0) override;
    bool postChordTo(quint32 window, const QList<KeyCode> &chord) override;
    void reserve(const void *owner, std::optional<KeyCombination> combination) override;
    void keep(const void *owner, const QList<KeyCode> &keys) override;
    void leadBackFrom(const QList<quint32> &windows, quint32 home) override { m_wayBack.lead(windows, home); }
    void hold(quint32 window, bool everywhere) override { m_wayBack.hold(window, everywhere); }
    bool isAnyWaiting() override { return m_waiting || m_wayBack.isAnyWaiting(); }
    bool passOn(quint32 window) override;
    void keepMenusClosed() override;
    bool isButtonHeld() const override;
    std::optional<QPoint> pointer() const override;
    bool movePointer(QPoint point) override;
    bool postLeftButton(bool isDown) override;
    void keepDragsFromWindows(bool keeps) override;

private:
    using Posted = XWayBack::Stroke;

    void connectNotify(const QMetaMethod &signal) override;
    std::optional<quint8> selectEvents(bool withMoves);
    bool canPost() const;
    bool postChord(const QList<KeyCode> &chord, std::optional<quint8> lastXKey, xcb_window_t window = XCB_NONE);
    bool postKey(const XCharacterKeys::Key &key, const QList<KeyCode> &modifiers, xcb_window_t window = XCB_NONE);
    void postKeyWithoutMeaning();
    void grabReserved();
    bool fake(quint8 type, quint8 detail, QPoint point = {});
    /// Presses keys in that window, or without one wherever the focus is.
    bool post(const QList<Posted> &strokes, xcb_window_t window = XCB_NONE);
    bool fake(const QList<Posted> &strokes, xcb_window_t nextFocus = XCB_NONE);
    bool fakeInto(xcb_window_t window, const QList<Posted> &strokes);
    /// True if Brillhaven itself has posted the stroke.
    bool strikeOff(Posted stroke);
    void adoptHeldKeys();
    void handle(const xcb_generic_event_t &event);
    bool nativeEventFilter(const QByteArray &type, void *message, qintptr *result) override;

    std::shared_ptr<XConnection> m_x;
    XCharacterKeys m_characters;
    XMeantKeys m_meantKeys;
    XKeyGrabs m_grabs;
    XWayBack m_wayBack;
    std::optional<XWayBack::Press> m_waiting; ///< to be passed on
    QHash<const void *, XKeyGrabs::Press> m_reserved; ///< by the keys of an American keyboard
    quint32 m_pressedAt = 0; ///< the time of the latest press, by the server's clock
    std::optional<quint8> m_composeKey; ///< the Compose key, while it is held for something else
    bool m_isClicking = false;
    quint8 m_inputExtension = 0;
    std::mutex m_guard;
    QList<Posted> m_posted; ///< strokes that the server has yet to report, as it does with any key
};
