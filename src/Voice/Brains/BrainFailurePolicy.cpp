/*
 * Turns the many ways in which services report errors into one BrainFailure, and decides whether
 * and when to ask again. ofHttp reads status, headers and body of a refused request, ofStream an
 * error object inside a running stream; both share the search for the complaint and for an
 * overflowing context. They set the cause and perhaps a wait, and retryDelay judges by these two,
 * the kind of error and the number of retries so far. No state is kept between calls, so the
 * caller must count the retries.
 */
#include "Voice/Brains/BrainFailurePolicy.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Text.h"

using ChatCompletionsClient::ClientError;
using std::chrono::milliseconds;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// A service that names its own wait gets fewer retries, as each of them may take up to
// longestWait: two of 20 s are 40 s at most.
constexpr int mostRetries = 4, mostToldWaits = 2;
constexpr milliseconds longestWait = 20s; // the user is waiting for the answer
// With one look a second this makes five minutes.
constexpr int mostLooksAtLoading = 300; // a large model on a slow disk takes minutes

// The secret is replaced before the text is clipped; a key cut in two by the clipping would no
// longer match and its first part would be shown.
static QString readable(QString said, const QString &secret)
{
    if (secret.size() >= 8) // shorter ones are the placeholders of local servers, and ordinary words
        said.replace(secret, u"••••"_s);
    return Text::clipped(said.simplified(), 300);
}

// An error is either the sentence itself or an object with a message. Anything else, a missing
// member too, gives an empty string.
static QString messageOf(const QJsonValue &error)
{
    return error.isString() ? error.toString() : error["message"_L1].toString();
}

// A code that is a number comes out empty here, because toString converts only strings;
// complaintIn reads such codes as a status instead.
static QString kindOf(const QJsonValue &error)
{
    return error["type"_L1].toString() + u' ' + error["code"_L1].toString();
}

static QString messageOfBody(const QByteArray &body, const QJsonValue &json)
{
    // The first message that isn't empty wins: from “error”, then “detail”, then the body as a
    // whole, which covers a message at the top level.
    for (const QString &message : {messageOf(json["error"_L1]), messageOf(json["detail"_L1]), messageOf(json)}) {
        if (!message.isEmpty())
            return message;
    }
    // A body without such a message is shown as text. Of a web page only the title is taken, and
    // nothing if it has none, so that no markup reaches the user.
    const QString text = QString::fromUtf8(body.left(16 * 1024)).trimmed();
    static const Expression pageTitle(uR"((?i)<title>([^<]*))");
    return text.startsWith(u'<') ? pageTitle->match(text).captured(1) : text;
}

// Gives nothing if the error is about something else. If it is an overflow but tells no numbers,
// the result is there with zeros, so zero means unknown. “prompt is too long: 9021 tokens > 8192”
// gives a window of 8192 and a question of 9021.
static std::optional<BrainOverflow> overflowIn(const QJsonValue &error, const QString &message)
{
    const QString text = message.toLower();
    const bool isTooLong = Text::containsAny(kindOf(error), {u"exceed_context_size", u"context_length_exceeded"})
        || Text::containsAny(text,
                             {u"context size", u"context length", u"context window", u"context limit",
                              u"prompt is too long", u"maximum context", u"tokens + `max_new_tokens`"});
    if (!isTooLong)
        return std::nullopt;

    // "maximum context length is 8192", "n_ctx: 4096", "tokens > 200000"
    static const Expression window(uR"((?:context (?:length|window|size)(?: is| of)?|n_ctx:|>|<=)\s*\(?(\d+))");
    // "too long: 9021", "request (9021 tokens", "9021 in the messages"
    static const Expression question(uR"((?:too long:|n_keep:|request \(|has|given:)\s*(\d+)|(\d+) in the messages)");
    const auto number = [&](QLatin1StringView member, const QRegularExpression &pattern) {
        // A number in a member of its own is preferred to one picked from the sentence; 0 counts
        // as not told.
        if (const int told = error[member].toInt())
            return told;
        // The pattern for the question has two groups, and the last captured one is the one that
        // matched: the second for “9021 in the messages”. Without a match the index is -1, the
        // text empty and the number 0.
        const QRegularExpressionMatch found = pattern.match(text);
        return found.captured(found.lastCapturedIndex()).toInt();
    };
    return BrainOverflow{number("n_ctx"_L1, window), number("n_prompt_tokens"_L1, question)};
}

// Asks the sources from the most exact to the least: milliseconds, seconds, a date, and last the
// time of reset in the error itself. The first that can be read decides.
static std::optional<milliseconds> waitAskedFor(const HttpHeaders &headers, const QJsonValue &error,
                                                const QDateTime &now)
{
    // The bounds turn a time that has already passed into no wait, and keep a huge number from
    // overflowing when it is converted to whole milliseconds.
    const auto ofSeconds = [](double seconds) { return milliseconds(qRound64(qBound(0.0, seconds, 1e9) * 1000)); };
    bool isNumber = false;
    if (const double time = headers["retry-after-ms"].toDouble(&isNumber); isNumber)
        return ofSeconds(time / 1000);
    if (const double time = headers["retry-after"].toDouble(&isNumber); isNumber)
        return ofSeconds(time);
    // Qt's reader for this format wants a numeric offset and doesn't know “GMT”, which HTTP dates
    // end in.
    const QString date = QString::fromLatin1(headers["retry-after"]).replace("GMT"_L1, "+0000"_L1);
    if (const QDateTime end = QDateTime::fromString(date, Qt::RFC2822Date); end.isValid())
        return std::max(0ms, end - now);
    // This is a point in time in seconds since 1970, not a span: a reset 90 s after `now` gives a
    // wait of 90 s.
    if (const auto end = Json::as<double>(error["resets_at"_L1]))
        return ofSeconds(*end - double(now.toSecsSinceEpoch()));
    return std::nullopt;
}

/// Whether a server on the user's machine lacks memory or a feature. Waiting doesn't help then, though its status may
/// be that of a passing fault.
static bool lacksSomething(const QString &message)
{
    return Text::containsAny(message.toLower(),
                             {u"not supported", u"requires --", u"must alternate", u"system memory", u"out of memory",
                              u"load model", u"runner process", u"running the model"});
}

static bool isPassing(const HttpAnswer &answer, const QString &message, BrainComplaint about)
{
    // The service's own word overrules everything below, the status as well as the complaint.
    if (answer.headers.contains("x-should-retry"))
        return answer.headers["x-should-retry"] == "true";
    // Must precede the status, as a used-up quota may come with 429 and a lack of memory with 500,
    // which would both pass for passing faults.
    if (about == BrainComplaint::UsedUp || lacksSomething(message))
        return false;
    const int status = answer.status;
    return status == 408 || status == 409 || status == 429 || (status >= 500 && status != 501);
}

// Rounded up, so that nobody is told to come back too early: 130 s become “3 minutes”. As the
// larger units start at two, “1 minutes” or “1 hours” can't occur.
static QString inWords(milliseconds wait)
{
    using namespace std::chrono;
    if (wait < 2min)
        return u"%1 seconds"_s.arg(ceil<seconds>(wait).count());
    return wait < 2h ? u"%1 minutes"_s.arg(ceil<minutes>(wait).count()) : u"%1 hours"_s.arg(ceil<hours>(wait).count());
}

bool BrainFailurePolicy::isWebPage(const HttpAnswer &answer)
{
    return answer.body.trimmed().startsWith('<');
}

/// `status` is 0 for an error inside a stream; some services then give the status as the error's code.
static BrainComplaint complaintIn(const QJsonValue &error, const QString &message, int status)
{
    using enum BrainComplaint;
    const QString kind = kindOf(error).toLower();
    const QString text = message.toLower();
    // An error in a stream may carry its status as a number in “code”, such as 429. If it has
    // none, the status stays 0 and only the words below can decide.
    if (status == 0)
        status = error["code"_L1].toInt();
    // The order of these checks matters. A used-up quota may arrive as 429, which further down
    // would be taken for too many requests.
    if (status == 402 || Text::containsAny(kind, {u"insufficient_quota", u"usage_limit_reached", u"billing"})
        || Text::containsAny(text, {u"credit balance", u"current quota", u"available credits"}))
        return UsedUp;
    if (status == 401 || kind.contains("authentication"_L1))
        return KeyRefused;
    if (status == 403 || kind.contains("permission"_L1))
        return Forbidden;
    // "model is not supported" is how Codex says that a model has been retired.
    if (status == 404 || kind.contains("model_not_found"_L1) || text.contains("model is not supported"_L1))
        return UnknownModel;
    if (status == 413)
        return TooLarge;
    if (status == 408 || status == 504)
        return TimedOut;
    // Stands before the check for a busy service: a 500 that says “out of memory” would otherwise
    // be Overloaded, which ofStream takes as a reason to retry.
    if (status == 501 || lacksSomething(message))
        return Other;
    const bool isBusy = Text::containsAny(kind, {u"overload", u"rate_limit", u"server_error"})
        || (status == 0 && kind.contains("api_error"_L1)) // Ollama's name for every fault
        || Text::containsAny(text, {u"overload", u"too many requests", u"rate limit", u"servers are currently"});
    if (isBusy || status >= 500)
        return Overloaded;
    // Only a 429 without any of the words above gets here; one whose type contains “rate_limit” is
    // already Overloaded.
    return status == 429 ? TooOften : Other;
}

static BrainComplaint complaintOf(const HttpAnswer &answer, const QJsonValue &json, const QString &message)
{
    const int status = answer.status;
    // 407 and 511 are the statuses with which a proxy or a network asks for a sign-in. A 403 or
    // 404 is ambiguous: with a web page as its body it counts as such an answer, with JSON it is
    // about the account or the model.
    if (status == 407 || status == 511 || ((status == 403 || status == 404) && BrainFailurePolicy::isWebPage(answer)))
        return BrainComplaint::WebPage;
    return complaintIn(json["error"_L1], message, status);
}

/// Why something else than a language model answers: the address has moved, or belongs to another program.
static QString elsewhere(const HttpAnswer &answer)
{
    const QByteArray target = answer.headers["location"];
    // A redirect is shown without user name, password and query, as these may hold credentials.
    if (answer.status >= 300 && !target.isEmpty())
        return u"The server sends all questions on to %1."_s.arg(
            Text::clipped(QUrl::fromEncoded(target).toDisplayString(QUrl::RemoveUserInfo | QUrl::RemoveQuery), 200));
    const QString said = messageOfBody(answer.body, Json::parse(answer.body)).simplified();
    return u"What answers there is no language model%1."_s.arg(
        said.isEmpty() ? QString() : u": “%1”"_s.arg(Text::clipped(said, 80)));
}

BrainFailure BrainFailurePolicy::ofHttp(const HttpError &error, const QString &secret, const QDateTime &now)
{
    BrainFailure failure{ChatCompletionsClient::mapTransportError(error)};
    if (error.kind == HttpError::Disconnected)
        failure.cause = BrainFailure::Disconnected;
    // Only a refusal is judged by its answer; the other kinds keep what mapTransportError has made
    // of them.
    if (error.kind != HttpError::Refused)
        return failure;

    const HttpAnswer &answer = error.answer;
    // A refusal with a status below 400 is a redirect or a page that came where a stream was
    // expected, so there is no error object to look into.
    if (answer.status < 400) {
        failure.error.sentence = elsewhere(answer);
        failure.error.about = BrainComplaint::WebPage;
        return failure;
    }
    const QJsonValue json = Json::parse(answer.body);
    const QString message = readable(messageOfBody(answer.body, json), secret);
    failure.error.sentence = u"HTTP %1"_s.arg(answer.status) + (message.isEmpty() ? QString() : u": "_s + message);
    failure.error.about = complaintOf(answer, json, message);
    // isPassing needs the complaint, which therefore has to be set first.
    failure.cause = isPassing(answer, message, failure.error.about) ? BrainFailure::Busy : BrainFailure::Lasting;
    // Overrules Busy, which would give up after a few retries while a large model is still
    // loading.
    if (answer.status == 503 && message.startsWith("Loading model"_L1))
        failure.cause = BrainFailure::LoadingModel;
    failure.retryAfter = waitAskedFor(answer.headers, json["error"_L1], now);
    // Reads the message afresh from the body, because the readable one is clipped to 300
    // characters and may have lost the numbers. Only the numbers are kept, so nothing needs
    // masking.
    failure.overflow = overflowIn(json["error"_L1], messageOfBody(answer.body, json));
    if (failure.retryAfter)
        failure.error.wait = inWords(*failure.retryAfter);
    // Shorter waits are sat out by retryDelay and needn't be mentioned: 45 s adds “(try again in
    // 45 seconds)”, 20 s adds nothing. An empty retryAfter compares as less than any duration, so
    // the condition is false without one.
    if (failure.retryAfter > longestWait)
        failure.error.sentence += u" (try again in %1)"_s.arg(inWords(*failure.retryAfter));
    return failure;
}

// There are no headers inside a stream, so no wait is set, and a busy service is asked again after
// the growing delays of retryDelay. The status 0 tells complaintIn to look for one in the error.
BrainFailure BrainFailurePolicy::ofStream(const QJsonValue &error, const QString &secret)
{
    const QString message = readable(messageOf(error), secret);
    const BrainComplaint about = complaintIn(error, message, 0);
    const bool isBusy = about == BrainComplaint::Overloaded || about == BrainComplaint::TooOften;
    return {.error = {.kind = ClientError::Refused,
                      .sentence = message.isEmpty() ? u"The brain reported an error."_s : message,
                      .about = about},
            .cause = isBusy ? BrainFailure::Busy : BrainFailure::Lasting,
            .overflow = overflowIn(error, messageOf(error))};
}

BrainFailure BrainFailurePolicy::cancelled()
{
    return {{ClientError::Cancelled, u"Cancelled."_s}};
}

// Gives the time to wait before the next try, or nothing if the failure is to be reported.
// `retriesSoFar` is 0 after the first attempt.
std::optional<milliseconds> BrainFailurePolicy::retryDelay(const BrainFailure &failure, int retriesSoFar)
{
    // An empty reply is worth one more try at once, whatever its cause says; a second one falls
    // through to the rules below.
    if (failure.error.kind == ClientError::Empty && retriesSoFar == 0)
        return 0ms;
    // The delays are 0, 1 and 2 s, so a connection that was merely stale is replaced without any
    // wait.
    if (failure.cause == BrainFailure::Disconnected && retriesSoFar < 3)
        return 1s * retriesSoFar;
    if (failure.cause == BrainFailure::LoadingModel && retriesSoFar < mostLooksAtLoading)
        return 1s;
    const int most = failure.retryAfter ? mostToldWaits : mostRetries;
    // A wait of more than 20 s ends the retries even if none has been made yet; the sentence from
    // ofHttp then tells the user when to come back.
    if (failure.cause != BrainFailure::Busy || retriesSoFar >= most || failure.retryAfter > longestWait)
        return std::nullopt;
    // Without a wait from the service the delays double: 0.5, 1, 2 and 4 s, or 7.5 s in all. The
    // limit above keeps the shift at 3 or less.
    return failure.retryAfter.value_or(500ms * (1 << retriesSoFar));
}
