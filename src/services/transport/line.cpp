#include "line.h"

#include "api_service.h"
#include "refusal.h"
#include "utils/waiting.h"
#include "web_socket_service.h"

using namespace std::chrono_literals;

QCoro::Task<bool> isLineDown(const WebSocketService *socket, ApiService &api)
{
    if (socket && socket->isConnected())
        co_return false;
    try {
        co_await withLimit(api.get(QStringLiteral("/v2/capabilities")), 10s);
        co_return false;
    } catch (...) {
        co_return isServiceAway(refusalStatus(std::current_exception()));
    }
}
