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

QCoro::Task<HTTPResponse> AutomationChatRoute::respondToChat(QByteArray body, AppState *app)
{
    if (app->chat()->isChatBusy())
        co_return {HTTPResponse::Conflict, R"({"error":"busy","message":"chat turn already in flight"})"};

    const QJsonObject message = Json::parse(body).toObject();
    const QString question = message["text"_L1].toString().trimmed();
    if (question.isEmpty())
        co_return {HTTPResponse::BadRequest, R"({"error":"expected JSON {\"text\":\"...\"}"})"};

    const auto admitted = ChannelTurnAdmission::admit(message, BrillhavenSettings::telegramAllowlistRaw(),
                                                      BrillhavenSettings::imessageAllowlistRaw());
    if (!admitted) {
        co_return {HTTPResponse::Forbidden,
                   R"({"error":"channel-rejected","reason":")" + admitted.error().toUtf8() + R"("})"};
    }

    const ChatTurnRequest request{
        .turn = {.userText = question, .origin = ChatTurnOrigins::forAutomationRequest(message)},
        .expandIsland = false};
    const ChatTurnResult turn = co_await app->chat()->turns().runOrchestratorChatTurn(request);
    if (turn.display.isEmpty()) // the user pressed Stop, or the program is ending
        co_return {HTTPResponse::Conflict,
                   R"({"error":"stopped","message":"chat turn was stopped before it had an answer"})"};
    QJsonObject reply = replyOf(turn);
    if (message["reportsDelivery"_L1].toBool()) {
        reply["delivery"_L1] = UndeliveredAnswers::shared().keep(message, turn.display);
        if (MessagingGatewayService::shared().hasDied())
            app->activity()->tellNews(u"Answer kept until Telegram is started again"_s);
    }
    co_return HTTPResponse::of(reply);
}
