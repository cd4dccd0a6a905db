/*
 * Passes the duty to close a streamed answer from one handle to the next, so that a handle reports
 * the end to its chat at most once, whether by `finish` or by its destructor.
 */
#include "App/Chat/OpenAnswer.h"

#include "App/Chat/ChatState.h"

OpenAnswer::OpenAnswer() = default;

OpenAnswer::~OpenAnswer()
{
    end();
}

OpenAnswer::operator bool() const
{
    return m_chat;
}

OpenAnswer::OpenAnswer(ChatState &chat, const QUuid &line) : m_chat(&chat), m_line(line) {}

OpenAnswer::OpenAnswer(OpenAnswer &&other) noexcept : m_chat(std::exchange(other.m_chat, nullptr)), m_line(other.m_line)
{
}

OpenAnswer &OpenAnswer::operator=(OpenAnswer &&other) noexcept
{
    // The answer held until now moves into a local, so it is ended on return, when the new one is
    // already in place.
    OpenAnswer former(std::move(*this));
    m_chat = std::exchange(other.m_chat, nullptr);
    m_line = other.m_line;
    return *this;
}

void OpenAnswer::finish(const TurnAnswer &answer)
{
    if (ChatState *chat = std::exchange(m_chat, nullptr)) // first, as the next question gets its turn at once
        chat->finalizeStreamingAssistant(answer);
}
