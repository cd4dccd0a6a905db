/*
 * Keeps what is known of each model at each address, such as its window, the longest answer and
 * whether it takes pictures or tools. It learns in two ways. `askServer` asks a server of the
 * user's own beforehand, trying three kinds of server in turn until one gives a usable reply.
 * `learnFrom` reads a refusal afterwards and says whether another attempt is worth making. What
 * the server told lies in a shared Memory under address and model, together with the time before
 * which it isn't asked again.
 */
#include "Voice/Brains/BrainTraits.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Voice/Brains/PromptFitPolicy.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// Ollama and LM Studio load a model with this window unless the user has set another.
constexpr int usualWindow = 4096;

/// `Roughly`: the model isn't loaded yet, and may then get another window.
enum class Told { Nothing, Roughly, Exactly };

struct Memory
{
    struct Entry
    {
        BrainTraits traits;
        std::optional<Clock::Duration> askAgainAt;
    };
    QHash<QString, Entry> entries;
};

// Creates the entry if there is none. The reference holds only until another entry is added, as
// QHash may then move its contents, so the coroutines look it up again after each wait.
Memory::Entry &entryOf(const BrainConfig &brain)
{
    return Platform::current().shared<Memory>().entries[brain.baseURL + u'\n' + brain.model];
}

/// Asks the server for something that lies beside the "/v1" of the questions.
QCoro::Task<QJsonValue> fetch(BrainConfig brain, QString path, std::stop_token stop, QByteArray body = {})
{
    static const Expression version(uR"(/(?:v1/?)?$)");
    brain.baseURL.remove(version);
    Http::Request request = brain.request(path, 2s);
    request.body = body;
    if (!body.isEmpty())
        request.headers["Content-Type"] = "application/json";
    const auto answer = co_await Http::send(request, stop);
    // A failed request gives a null value, whose members all read as absent. The callers can thus
    // treat it like the reply of another kind of server.
    co_return answer ? Json::parse(answer->body) : QJsonValue();
}

QJsonValue entryNamed(const QJsonValue &list, QLatin1StringView member, const QString &model)
{
    for (const QJsonValue entry : list.toArray()) {
        if (BrainTraits::isSameModel(entry[member].toString(), model))
            return entry;
    }
    return {};
}

QCoro::Task<Told> askLlamaServer(BrainConfig brain, std::stop_token stop)
{
    const QJsonValue facts = co_await fetch(brain, u"/props"_s, stop);
    const int window = facts["default_generation_settings"_L1]["n_ctx"_L1].toInt();
    // Without a window this is taken for another kind of server, and nothing is stored.
    if (window <= 0 || stop.stop_requested())
        co_return Told::Nothing;
    BrainTraits &traits = BrainTraits::of(brain);
    traits.window = window;
    if (const QJsonValue sees = facts["modalities"_L1]["vision"_L1]; sees.isBool())
        traits.seesPictures = sees.toBool();
    co_return Told::Exactly;
}

/// Ollama cuts a question that is too long, without saying so. Its window must be known beforehand.
QCoro::Task<Told> askOllama(BrainConfig brain, std::stop_token stop)
{
    const QJsonValue loaded = co_await fetch(brain, u"/api/ps"_s, stop);
    // The array alone is the sign of this server; it may well be empty while no model is loaded.
    if (!loaded["models"_L1].isArray() || stop.stop_requested())
        co_return Told::Nothing;
    const QByteArray question = Json::text(QJsonObject{{"model"_L1, brain.model}});
    const QJsonValue model = co_await fetch(brain, u"/api/show"_s, stop, question);
    if (stop.stop_requested())
        co_return Told::Nothing;

    // Finds the window in a line of its own among the parameters: "num_ctx 8192" gives 8192.
    // Without such a line the capture is empty and the number 0.
    static const Expression ownWindow(uR"((?m)^\s*num_ctx\s+(\d+))");
    const int configured = ownWindow->match(model["parameters"_L1].toString()).captured(1).toInt();
    const int inUse = entryNamed(loaded["models"_L1], "name"_L1, brain.model)["context_length"_L1].toInt();
    BrainTraits &traits = BrainTraits::of(brain);
    // The window of the loaded model counts most, then the configured one, then the usual one.
    // With nothing loaded and 8192 configured it is 8192, but told only roughly.
    traits.window = inUse > 0 ? inUse : (configured > 0 ? configured : usualWindow);
    // A reply without abilities leaves both traits as they were, rather than denying them.
    if (const QJsonArray abilities = model["capabilities"_L1].toArray(); !abilities.isEmpty()) {
        traits.seesPictures = abilities.contains("vision"_L1);
        traits.takesTools = abilities.contains("tools"_L1);
    }
    co_return inUse > 0 ? Told::Exactly : Told::Roughly;
}

QCoro::Task<Told> askLMStudio(BrainConfig brain, std::stop_token stop)
{
    const QJsonValue models = co_await fetch(brain, u"/api/v0/models"_s, stop);
    const QJsonValue model = entryNamed(models["data"_L1], "id"_L1, brain.model);
    // The greatest length only shows that this is the right kind of server and that it knows the
    // model. It isn't used as the window, since the model may be loaded with less.
    if (!model["max_context_length"_L1].isDouble() || stop.stop_requested())
        co_return Told::Nothing;
    BrainTraits &traits = BrainTraits::of(brain);
    const int inUse = model["loaded_context_length"_L1].toInt();
    traits.window = inUse > 0 ? inUse : usualWindow;
    traits.seesPictures = model["type"_L1] == "vlm"_L1;
    co_return inUse > 0 ? Told::Exactly : Told::Roughly;
}

} // namespace

// Ignores the path before the name, the case and the usual endings: "library/Llama3:latest" and
// "llama3" are the same model.
bool BrainTraits::isSameModel(const QString &offered, const QString &wanted)
{
    const auto name = [](const QString &model) {
        QString name = model.section(u'/', -1).toLower();
        for (const auto &ending : {".gguf"_L1, ":latest"_L1}) {
            if (name.endsWith(ending))
                name.chop(ending.size());
        }
        return name;
    };
    return name(offered) == name(wanted);
}

BrainTraits &BrainTraits::of(const BrainConfig &brain)
{
    return entryOf(brain).traits;
}

QCoro::Task<> BrainTraits::askServer(BrainConfig brain, std::stop_token stop)
{
    const Clock::Duration now = Platform::current().clock->elapsed();
    // Services behind https have room enough, and would be a long way to ask.
    const bool isOwnServer = brain.provider == LLMProvider::Local && !brain.baseURL.startsWith("https"_L1);
    // An entry that was never asked about has no time set, and an empty optional is less than any
    // value, so the first question gets through.
    if (!isOwnServer || entryOf(brain).askAgainAt > now)
        co_return;
    // Set before the first wait, or a second question could slip in between. It also stays in
    // force if the server tells nothing or only a rough window, so that it is soon asked again.
    entryOf(brain).askAgainAt = now + 5s; // two questions at once needn't both ask
    for (const auto ask : {askLlamaServer, askOllama, askLMStudio}) {
        const Told told = co_await ask(brain, stop);
        if (stop.stop_requested())
            co_return;
        // An exact window holds for 60 seconds, counted from the start of the asking.
        if (told == Told::Exactly)
            entryOf(brain).askAgainAt = now + 60s;
        if (told != Told::Nothing)
            co_return;
    }
}

QCoro::Task<int> BrainTraits::windowOf(OrchestratorBrainScope::Snapshot brain, std::stop_token stop)
{
    const BrainConfig found = co_await BrainConfig::freshOf(brain);
    co_await askServer(found, stop);
    co_return stop.stop_requested() ? 0 : of(found).window;
}

/// The limit in a refusal of the tokens that we offered: "max_tokens: 8900 > 4096", "the valid range is [1, 8192]".
static int longestAnswerIn(const QString &refusal, int offered)
{
    static const Expression limit(uR"((?:max|completion|output)(?:_(?:new|completion|output))?[_ ]?tokens)");
    static const Expression number(uR"((?<![\w.\-])\d{3,}(?![\w\-]|\.\d))");
    if (!refusal.contains(limit))
        return 0;
    int longest = 0;
    // The status must go, or its 400 would be taken for a limit.
    const QString words = refusal.section(": "_L1, 1); // without "HTTP 400: "
    for (auto found = number->globalMatch(words); found.hasNext();) {
        // Numbers from our offer upwards are no limit that helps, and are often the offer itself
        // quoted back. Of "8900 > 4096" with 8900 offered, 4096 remains. In "[1, 8192]" the 1 is
        // passed over, as the pattern wants three digits or more.
        if (const int each = found.next().captured().toInt(); each < offered)
            longest = std::max(longest, each);
    }
    return longest;
}

/// Services name the member of the request that they refuse. Whether one was found that we can leave out.
static bool learnManners(BrainManners &manners, const QString &refusal)
{
    // The order counts: "reasoning_content" also contains "reasoning", so the thoughts must be
    // tried before the effort. The texts are in lower case, as the refusal must be.
    const struct
    {
        bool BrainManners::*member;
        bool isNamed;
    } lessons[] = {
        {&BrainManners::takesThoughts, refusal.contains("reasoning_content"_L1)},
        {&BrainManners::takesEffort, refusal.contains("reasoning"_L1)},
        {&BrainManners::takesOldLimit, refusal.contains("max_completion_tokens' instead"_L1)},
        {&BrainManners::takesTemperature, refusal.contains("temperature"_L1)},
        {&BrainManners::streams, Text::containsAny(refusal, {u"to stream", u"streaming", u"'stream'"})},
        {&BrainManners::takesAnyOrder,
         refusal.contains("role"_L1) && Text::containsAny(refusal, {u"alternate", u"support"})},
        {&BrainManners::takesAnyOrder, refusal.contains("successive"_L1)},
    };
    for (const auto &[member, isNamed] : lessons) {
        // Each refusal takes away one member that is still on. If the same words come again, the
        // next lesson that fits has its turn, and once none is left the answer is false, which
        // keeps the attempts from going on for ever.
        if (isNamed && manners.*member) {
            manners.*member = false;
            return true;
        }
    }
    return false;
}

bool BrainTraits::learnFrom(const BrainFailure &refusal, const ChatCompletionsClient::Request &request)
{
    if (refusal.error.kind != ChatCompletionsClient::ClientError::Refused)
        return false;
    if (refusal.overflow) {
        const int estimate = PromptFitPolicy::tokens(request);
        const int before = window;
        // The server's count corrects our estimate, and only upwards: 10000 tokens where we had
        // estimated 8000 give a density of 1.25.
        if (refusal.overflow->question > 0)
            density = std::max(density, double(refusal.overflow->question) / estimate);
        // If the server doesn't tell its window, three quarters of the refused question are
        // assumed: an estimate of 8000 at a density of 1.25 gives 7500.
        window = refusal.overflow->window > 0 ? refusal.overflow->window : int(estimate * density * 0.75);
        // Another attempt pays only if this taught something: a first window, a smaller one, or
        // the true size of the question.
        return before == 0 || window < before || refusal.overflow->question > 0;
    }

    const QString said = refusal.error.sentence.toLower();
    // Tried before the pictures and tools, whose looser words, such as "support", also occur in
    // refusals of a single member.
    if (learnManners(manners, said))
        return true;
    const int offered = request.maxTokens + request.roomToThink;
    if (const int limit = longestAnswerIn(said, offered); limit > 0) {
        longestAnswer = limit;
        return true;
    }
    const bool isUnable =
        Text::containsAny(said,
                          {u"support", u"requires --", u"not a multimodal", u"unknown variant", u"no endpoints",
                           u"only text", u"missing data required", u"a string", u"valid string", u"expected string",
                           u"at most 0", u"unrecognized", u"not permitted", u"not allowed"});
    const bool hasPictures = std::ranges::any_of(request.messages, [](const auto &m) { return !m.images.isEmpty(); });
    // The words alone don't suffice: the request must have carried pictures, or leaving them out
    // would change nothing. The same holds for the tools below. A refusal that fits both costs the
    // pictures first.
    if (isUnable && hasPictures
        && Text::containsAny(said, {u"image", u"vision", u"multimodal", u"multi-modal", u"content"})) {
        seesPictures = false;
        return true;
    }
    if (isUnable && !request.tools.isEmpty() && Text::containsAny(said, {u"tool", u"function call"})) {
        takesTools = false;
        return true;
    }
    // Nothing was learned, so the same request would only meet the same refusal.
    return false;
}
