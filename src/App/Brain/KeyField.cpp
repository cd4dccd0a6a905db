/*
 * Runs the saves, clearings and refreshes of a key field one after another. Each step does its
 * work, then reads the store's status, and both results are shown together. The first step in the
 * queue is the one under way.
 */
#include "App/Brain/KeyField.h"

#include "Platform/Background.h"

KeyField::KeyField(Store store, const QString &label, QObject *owner)
    : QObject(owner), m_label(label), m_store(std::move(store))
{
}

void KeyField::save()
{
    enqueue({std::bind_front(m_store.save, draft()), [this, typed = draft()](const CredentialOutcome &outcome) {
                 // The field is emptied only if it still holds what was saved. Anything typed
                 // while the save ran stays.
                 if (outcome && draft() == typed)
                     setDraft({});
                 setMessage(sentenceOf(outcome));
                 Q_EMIT saveEnded();
             }});
}

void KeyField::clear()
{
    setDraft({});
    if (!m_store.clear)
        return;
    enqueue({m_store.clear, [this](const CredentialOutcome &outcome) {
                 setMessage(sentenceOf(outcome));
                 if (outcome)
                     Q_EMIT cleared();
             }});
}

void KeyField::refresh()
{
    enqueue({[] { return QString(); }, [](const CredentialOutcome &) {}});
}

void KeyField::refreshNow()
{
    if (m_store.status)
        show(m_store.status());
}

void KeyField::show(const Status &status)
{
    setLabel(status.label);
    setHasKey(status.hasKey);
    setIsOK(status.isOK);
}

void KeyField::enqueue(Step step)
{
    m_steps << std::move(step);
    if (m_steps.size() == 1)
        runFirstStep();
}

void KeyField::runFirstStep()
{
    using Ended = std::pair<CredentialOutcome, std::optional<Status>>;
    // Both functions are copied out, so that another thread touches neither the queue nor the
    // field.
    const auto work = [work = m_steps.first().work, status = m_store.status] {
        return Ended{work(), status ? std::optional(status()) : std::nullopt};
    };
    const auto done = [this, done = m_steps.first().done](const Ended &ended) {
        if (ended.second)
            show(*ended.second);
        done(ended.first);
        // Removed only after `done`, so a step that `done` adds finds the queue occupied and waits
        // for its turn.
        m_steps.removeFirst();
        if (!m_steps.isEmpty())
            runFirstStep();
    };
    if (m_store.usesFiles)
        Background::run(this, work, done);
    else
        done(work());
}

#include "moc_KeyField.cpp"
