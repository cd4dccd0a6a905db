#pragma once

#include "Platform/Facilities/Mail.h"

#include <memory>

class Platform;

/// Reads the files of the user's mail program, and opens drafts through "mailto:".
class DesktopMail : public Mail
{
public:
    explicit DesktopMail(Platform &platform);

    QCoro::Task<Inbox> inbox(Query query) override;
    QCoro::Task<Result<DraftWindow, MailError>> openDraft(MailDraft draft) override;

private:
    struct LastReading;

    Platform &m_platform;
    const std::shared_ptr<LastReading> m_last;
};
