#include "Voice/Brains/PromptFitPolicy.h"

#include "Platform/Json.h"
#include "Voice/Brains/BrainTraits.h"

#include <numeric>

using namespace Qt::StringLiterals;
using ChatCompletionsClient::Request;
using Role = BrainMessage::Role;

namespace {

constexpr int tokensOfPicture = 1400;
constexpr int tokensOfMessage = 6; ///< that the service adds around the text
constexpr qsizetype shortestText = 600; ///< a text isn't cut below this, or it would say nothing any more

constexpr QStringView leftOut = u"\n… [left out to fit into this model's window] …\n";

int tokensOf(const BrainMessage &message)
{
    int count = tokensOfMessage + PromptFitPolicy::tokens(message.text) + PromptFitPolicy::tokens(message.thoughts)
        + int(message.images.size()) * tokensOfPicture;
    for (const BrainToolCall &call : message.calls)
        count += tokensOfMessage + PromptFitPolicy::tokens(call.name + call.argumentsJSON);
    return count;
}

qsizetype lastQuestion(const QList<BrainMessage> &messages)
{
    qsizetype index = messages.size() - 1;
    while (index > 0 && messages[index].role != Role::User)
        --index;
    return index;
}

/// Cuts in the middle: the beginning and end hold the marks around foreign text, and the user's own words.
void shorten(QString &text, int tokensTooMany)
{
    const double share = double(tokensTooMany) / std::max(PromptFitPolicy::tokens(text), 1);
    const auto wanted = qsizetype(double(text.size()) * (1 - share)) - 2 * leftOut.size();
    const qsizetype kept = std::max(wanted, shortestText);
    if (kept + leftOut.size() < text.size())
        text = text.first(kept * 2 / 3) + leftOut.toString() + text.last(kept / 3);
}

int tokensOf(const QJsonArray &tools)
{
    return tools.isEmpty() ? 0 : PromptFitPolicy::tokens(QString::fromUtf8(Json::text(tools)));
}

int tokensOf(const QList<BrainMessage> &messages)
{
    return std::accumulate(messages.begin(), messages.end(), 0,
                           [](int sum, const BrainMessage &message) { return sum + tokensOf(message); });
}

void fitInto(QList<BrainMessage> &messages, int room)
{
    const auto excess = [&] { return tokensOf(messages) - room; };

    // Drops the oldest questions, each with its answer. First all but the last two: the user's "it" may mean something
    // there.
    const auto drop = [&](qsizetype kept) {
        const qsizetype first = !messages.isEmpty() && messages[0].role == Role::System ? 1 : 0;
        while (excess() > 0 && lastQuestion(messages) - first > kept) {
            do
                messages.removeAt(first);
            while (lastQuestion(messages) > first && messages[first].role != Role::User);
        }
    };
    drop(2);

    const auto shortenLongest = [&](std::initializer_list<Role> roles, qsizetype from, qsizetype end) {
        for (int tries = 0; excess() > 0 && tries < 12; ++tries) {
            BrainMessage *longest = nullptr;
            for (qsizetype index = from; index < end; ++index) {
                BrainMessage &message = messages[index];
                if (std::ranges::find(roles, message.role) != roles.end()
                    && (!longest || message.text.size() > longest->text.size()))
                    longest = &message;
            }
            if (!longest || longest->text.size() <= shortestText)
                return;
            shorten(longest->text, std::min(excess(), PromptFitPolicy::tokens(longest->text) / 2));
        }
    };
    shortenLongest({Role::Tool}, 0, messages.size());
    shortenLongest({Role::User, Role::Assistant}, 0, lastQuestion(messages));
    drop(0);
    shortenLongest({Role::User}, lastQuestion(messages), messages.size());
}

} // namespace

int PromptFitPolicy::tokens(QStringView text)
{
    double count = 0;
    for (const QChar c : text)
        count += c.unicode() < 0x80 ? 0.29 : c.unicode() < 0x2000 ? 0.55 : 0.9;
    return int(count) + 1;
}

int PromptFitPolicy::tokens(const Request &request)
{
    return tokensOf(request.tools) + tokensOf(request.messages);
}

bool PromptFitPolicy::isWhole(const Request &fitted)
{
    const QList<BrainMessage> turn = fitted.messages.mid(lastQuestion(fitted.messages));
    return std::ranges::none_of(turn, [](const BrainMessage &message) {
        // A gap before the user's own words doesn't count: the text there was added by the program.
        const qsizetype gap = message.text.indexOf(leftOut);
        return gap >= 0 && message.text.indexOf("## USER\n"_L1, gap) < 0;
    });
}

QStringList PromptFitPolicy::cutResults(const Request &fitted)
{
    QStringList results;
    for (const BrainMessage &message : fitted.messages) {
        if (message.role == Role::Tool && message.text.contains(leftOut))
            results << message.text;
    }
    return results;
}

std::optional<Request> PromptFitPolicy::fitted(Request request, const BrainTraits &brain)
{
    if (brain.seesPictures == false) {
        for (BrainMessage &message : request.messages) {
            if (!message.images.isEmpty())
                message.text +=
                    u"\n\n[The user sent a picture with this, which you can't see. Say so, and don't guess what it shows.]"_s;
            message.images.clear();
        }
    }
    if (!brain.takesTools && !request.tools.isEmpty()) {
        request.tools = {};
        for (BrainMessage &message : request.messages) {
            if (message.role == Role::System)
                message.text +=
                    u"\n\nYou have no tools in this conversation. Answer in words, and never say that you did something."_s;
        }
    }
    if (brain.longestAnswer > 0) {
        request.maxTokens = std::min(request.maxTokens, brain.longestAnswer);
        request.roomToThink = std::min(request.roomToThink, brain.longestAnswer - request.maxTokens);
    }
    if (brain.window == 0)
        return request;

    const int window = int(brain.window / brain.density);
    const int answer = std::min(request.maxTokens, window / 4);
    const int room = window - tokensOf(request.tools);
    fitInto(request.messages, room - answer);
    const int left = room - tokensOf(request.messages);
    if (left < answer)
        return std::nullopt;
    request.roomToThink = std::clamp(left - request.maxTokens, 0, request.roomToThink);
    request.maxTokens = std::min(request.maxTokens, left);
    return request;
}
