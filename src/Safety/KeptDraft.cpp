#include "Safety/KeptDraft.h"

#include "Platform/Background.h"
#include "Platform/Facilities/Logout.h"
#include "Platform/Platform.h"
#include "Safety/SecretText.h"

using namespace std::chrono_literals;

KeptDraft::KeptDraft(const TextSetting &setting, Typed typed) : m_setting(setting), m_typed(std::move(typed))
{
    connect(&Logout::shared(), &Logout::announced, this, &KeptDraft::storeNow);
}

void KeptDraft::storeSoon()
{
    m_pause.start(*Platform::current().clock, 1s, [this] {
        const QString typed = m_typed();
        Background::run(
            this, [typed] { return SecretText::redacted(typed); },
            [this, typed](const QString &redacted) {
                if (typed == m_typed())
                    store(redacted);
            });
    });
}

void KeptDraft::storeNow()
{
    store(SecretText::redacted(m_typed()));
}

void KeptDraft::store(const QString &redacted)
{
    if (redacted != stored())
        m_setting.set(redacted);
}
