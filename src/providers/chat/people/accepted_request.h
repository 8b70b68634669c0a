#pragma once

#include "providers/chat/chat_session.h"

#include <QCoroTask>

void logChat(const QString &line, bool isError = false);
void logRefusal(const char *action, const std::exception &error);

// Whether the service accepted, and the account is still the one that asked. A refusal is logged.
QCoro::Task<bool> isAccepted(const ChatSession &session, const char *action, QCoro::Task<> request);
