#pragma once

#include "Platform/Published.h"

#include <QUrl>

/// Makes every video avatar play one clip once, before it returns to its loop. So far nothing in the program asks for
/// one.
class VideoAvatarDirector : public QObject
{
    Q_OBJECT
    PUBLISHED(QUrl, oneShotURL, setOneShotURL)

public:
    static VideoAvatarDirector &shared();

    /// True for the first view that asks: only that one is heard.
    bool claimAudio() { return !std::exchange(m_audioClaimed, true); }
    void finish();

private:
    bool m_audioClaimed = false;
};
