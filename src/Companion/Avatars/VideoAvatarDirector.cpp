/*
 * Provides the shared director and ends a one-shot, releasing the audio claim before the URL is
 * cleared.
 */
#include "Companion/Avatars/VideoAvatarDirector.h"

#include "Platform/Platform.h"

VideoAvatarDirector &VideoAvatarDirector::shared()
{
    return Platform::current().shared<VideoAvatarDirector>();
}

void VideoAvatarDirector::finish()
{
    m_audioClaimed = false;
    setOneShotURL({});
}

#include "moc_VideoAvatarDirector.cpp"
