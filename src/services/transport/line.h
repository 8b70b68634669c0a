#pragma once

#include <QCoroTask>

class ApiService;
class WebSocketService;

// Whether no call would get through. Where a proxy refuses sockets, only another call tells.
QCoro::Task<bool> isLineDown(const WebSocketService *socket, ApiService &api);
