#pragma once

#include "Companion/Avatars/AvatarPageState.h"
#include "Companion/Avatars/AvatarSlot.h"
#include "Island/AgentStatus.h"
#include "Platform/DelayedWork.h"

#include <QPointer>
#include <QQuickItem>

class AvatarPage;
class AvatarWebViewPool;

/// Shows the pool's page of one slot, and tells it what has changed. The page runs only while this item can be seen.
class AvatarWebView : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int slot MEMBER m_slot NOTIFY changed REQUIRED)
    Q_PROPERTY(QString intern MEMBER m_intern NOTIFY changed)
    Q_PROPERTY(QString expressionEvent MEMBER m_event NOTIFY changed)
    Q_PROPERTY(int status MEMBER m_status NOTIFY changed)
    Q_PROPERTY(QString anim MEMBER m_anim NOTIFY changed)
    /// Whether the mouth moves with the assistant's speech.
    Q_PROPERTY(bool followsSpeech MEMBER m_followsSpeech NOTIFY changed)
    /// Whether the face is round, and as large as fits; otherwise it is a card of 148 × 158.
    Q_PROPERTY(bool compact MEMBER m_compact NOTIFY changed)
    Q_PROPERTY(double zoom MEMBER m_zoom NOTIFY changed)
    Q_PROPERTY(double offsetX MEMBER m_offsetX NOTIFY changed)
    Q_PROPERTY(double offsetY MEMBER m_offsetY NOTIFY changed)
    Q_PROPERTY(double yaw MEMBER m_yaw NOTIFY changed)
    Q_PROPERTY(double pitch MEMBER m_pitch NOTIFY changed)
    Q_PROPERTY(double roll MEMBER m_roll NOTIFY changed)
    Q_PROPERTY(bool isBlank READ isBlank NOTIFY contentChanged)
    /// Whether the still picture is to be shown in place of the page: for good, or until the page has loaded the same
    /// face.
    Q_PROPERTY(bool needsStill READ needsStill NOTIFY contentChanged)
    /// The model of the still picture: the default one for an imported model, which has none.
    Q_PROPERTY(QString stillModel READ stillModel NOTIFY changed)

public:
    AvatarWebView();
    ~AvatarWebView() override;

    bool needsStill() const { return m_needsStill; }
    QString stillModel() const;
    bool isBlank() const { return m_isBlank; }
    Q_SIGNAL void contentChanged();
    Q_SIGNAL void changed();

protected:
    void componentComplete() override;
    void geometryChange(const QRectF &now, const QRectF &before) override;

private:
    AvatarSlot slot() const { return AvatarSlot(m_slot); }
    bool isShown() const;
    void refreshSoon();
    void refresh();
    void attach();
    void push();
    void wake();

    AvatarWebViewPool &m_pool;
    Clock &m_clock;
    int m_slot = 0, m_status = int(AgentStatus::Idle);
    QString m_intern, m_event, m_anim;
    bool m_followsSpeech = false, m_compact = false;
    double m_zoom = 1, m_offsetX = 0, m_offsetY = 0, m_yaw = 0, m_pitch = 0, m_roll = 0;

    QPointer<AvatarPage> m_page;
    QMetaObject::Connection m_windowShown;
    bool m_isBlank = true, m_needsStill = false;
    QString m_lastStateKey, m_lastFramingKey;
    double m_lastLipSyncPush = -1;
    DelayedWork m_refresh, m_stateRepeat, m_pendingWake;
};
