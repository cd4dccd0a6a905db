/*
 * Runs one chat turn for a message that came over HTTP and makes a response of its outcome. A
 * message is turned away while the chat is busy, when it has no text, or when the channel
 * allowlists don't admit it. If the client reports delivery, the answer is also kept under an id,
 * which the client can later send back to have it forgotten.
 */
#include "App/Automation/AutomationChatRoute.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Turn/ChatTurns.h"
#include "Channels/ChannelTurnAdmission.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Channels/MessagingGatewayService.h"
#include "Channels/UndeliveredAnswers.h"
#include "Platform/Json.h"
#include "Settings/ChannelSettings.h"
#include "Voice/Brains/ChatCompletionsClient.h"

using namespace Qt::StringLiterals;

static QJsonObject replyOf(const ChatTurnResult &turn)
{
    QJsonObject reply{{"ok"_L1, true},
                      {"text"_L1, turn.display},
                      {"spoken"_L1, turn.spoken},
                      {"ms"_L1, turn.ms},
                      {"model"_L1, turn.model},
                      {"provider"_L1, ChatCompletionsClient::config().providerName()},
                      {"tools"_L1, Json::from(turn.tools)}};
    if (turn.verification)
        reply["verification"_L1] = *turn.verification;
    return reply;
}

// Reads the allowlists from the settings at each call, so that the call after the turn notices a
// change made during it.
static std::optional<HTTPResponse> refusalOf(const QJsonObject &message)
{
    const auto admitted = ChannelTurnAdmission::admit(message, BrillhavenSettings::telegramAllowlistRaw(),
                                                      BrillhavenSettings::imessageAllowlistRaw());
    if (admitted)
        return std::nullopt;
    return HTTPResponse{HTTPResponse::Forbidden,
                        R"({"error":"channel-rejected","reason":")" + admitted.error().toUtf8() + R"("})"};
}

QCoro::Task<HTTPResponse> AutomationChatRoute::respondToChat(QByteArray body, AppState *app)
{
    // Nothing suspends between this check and the start of the turn, so a second request can't
    // slip in and find the chat free too.
    if (app->chat()->isChatBusy())
        co_return {HTTPResponse::Conflict, R"({"error":"busy","message":"chat turn already in flight"})"};

    const QJsonObject message = Json::parse(body).toObject();
    const QString question = message["text"_L1].toString().trimmed();
    if (question.isEmpty())
        co_return {HTTPResponse::BadRequest, R"({"error":"expected JSON {\"text\":\"...\"}"})"};

    if (const auto refusal = refusalOf(message))
        co_return *refusal;

    // An empty id stands for a client that doesn't report delivery; then nothing is kept below.
    const QString delivery =
        message["reportsDelivery"_L1].toBool() ? UndeliveredAnswers::shared().expect(message) : QString();
    const ChatTurnRequest request{
        .turn = {.userText = question, .origin = ChatTurnOrigins::forAutomationRequest(message)},
        .expandIsland = false};
    const ChatTurnResult turn = co_await app->chat()->turns().runOrchestratorChatTurn(request);
    if (const auto refusal = refusalOf(message)) { // the user has taken the sender off the list meanwhile
        UndeliveredAnswers::shared().forget(delivery);
        co_return *refusal;
    }
    const bool isStopped = turn.display.isEmpty(); // by the user, or the program is ending
    QJsonObject reply = isStopped
        ? QJsonObject{{"error"_L1, u"stopped"_s}, {"message"_L1, u"chat turn was stopped before it had an answer"_s}}
        : replyOf(turn);
    // The reply carries the id under which the text is kept, so that the client can name it to
    // /v1/delivered. A stopped turn keeps a sentence too, since its display text is empty.
    if (!delivery.isEmpty()) {
        reply["delivery"_L1] = delivery;
        UndeliveredAnswers::shared().keep(delivery, isStopped ? u"Stopped on the computer."_s : turn.display);
    }
    if (!delivery.isEmpty() && !isStopped && MessagingGatewayService::shared().hasDied())
        app->activity()->tellNews(u"Answer kept until Telegram is started again"_s);
    HTTPResponse response = HTTPResponse::of(reply);
    // A stopped turn shares the Conflict status with a busy chat; the error field tells them
    // apart.
    response.status = isStopped ? HTTPResponse::Conflict : HTTPResponse::OK;
    co_return response;
}
