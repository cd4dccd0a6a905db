#pragma once

#include "Companion/Avatars/AvatarWebViewPool.h"

#include <QPointer>

/// A page that notes what it is told.
class FakeAvatarPage : public AvatarPage
{
public:
    int loads = 0;
    bool isOnScreen = true;

    /// The scripts since the last call, one a line.
    QString heard() { return std::exchange(m_scripts, {}).join(u'\n'); }

    void load(const QString &) override { ++loads; }
    void loadHtml(const QString &) override { ++loads; }
    void evaluate(const QString &script) override { m_scripts << script; }
    QObject *host() const override { return m_host; }
    void setHost(QObject *item) override { m_host = item; }
    QRectF frame() const override { return m_frame; }
    void setFrame(const QRectF &frame) override { m_frame = frame; }
    bool isInVisibleWindow() const override { return isOnScreen; }

private:
    QStringList m_scripts;
    QPointer<QObject> m_host;
    QRectF m_frame;
};

/// Fills the pool with them.
struct FakeAvatarPages
{
    AvatarWebViewPool &pool = AvatarWebViewPool::shared();

    FakeAvatarPages()
    {
        pool.setPageMaker([] { return std::make_unique<FakeAvatarPage>(); });
    }

    FakeAvatarPage &operator[](AvatarSlot slot) { return static_cast<FakeAvatarPage &>(*pool.webView(slot)); }

    FakeAvatarPage &thawed(AvatarSlot slot)
    {
        FakeAvatarPage &page = (*this)[slot];
        pool.setFreeze(AvatarFreezeReason::Hidden | AvatarFreezeReason::Parked, false, slot);
        page.heard();
        return page;
    }
};
