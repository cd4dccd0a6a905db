#pragma once

#include "Companion/Avatars/VideoAvatarCatalog.h"

#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

/// What one video avatar is to play: the loop of the assistant's status, unless the director has a clip.
class VideoAvatarClips : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(int status MEMBER m_status NOTIFY statusChanged)
    Q_PROPERTY(bool prefersAudio MEMBER m_prefersAudio NOTIFY statusChanged)
    /// Empty if there is none.
    Q_PROPERTY(QUrl clip READ clip NOTIFY clipChanged)
    Q_PROPERTY(bool isHeard READ isHeard NOTIFY clipChanged)

public:
    void classBegin() override;
    void componentComplete() override;

    QUrl clip() const { return m_oneShot.isEmpty() ? m_loop : m_oneShot; }
    bool isHeard() const { return m_isHeard; }
    /// True if the clip is to begin again.
    Q_INVOKABLE bool reachedEnd();

    Q_SIGNAL void statusChanged();
    Q_SIGNAL void clipChanged();

private:
    void findLoop();
    void applyDirector();

    int m_status = 0;
    bool m_prefersAudio = false, m_isHeard = false, m_choseBackend = false;
    std::optional<VideoAvatarPhase> m_phase;
    QUrl m_loop, m_oneShot;
};
