#pragma once

#include "models/custom_emoji.h"

#include <QCoroTask>

class AuthProvider;
class EmojiStatusRegistry;
class EmojiStatusService;

// The signed-in user's own emoji status. A change is made to its end, whatever becomes of the screen that asked for it.
class OwnEmojiStatus
{
public:
    enum class Answer { Agrees, SaysNothing, IsOver };      // of the service, about the status it has set

    OwnEmojiStatus(AuthProvider &auth, EmojiStatusService &service, EmojiStatusRegistry &registry)
        : m_auth(auth), m_service(service), m_registry(registry) {}

    // Without an emoji it is cleared, without a lifetime it stays. Throws what ApiService throws; nothing has changed then.
    QCoro::Task<Answer> set(std::optional<EmojiStatus> emoji, std::optional<qint64> seconds);

private:
    void show(const std::optional<EmojiStatus> &status);

    int m_asked = 0;                                        // how many changes
    int m_answered = 0;                                     // which of them is shown

    AuthProvider &m_auth;
    EmojiStatusService &m_service;
    EmojiStatusRegistry &m_registry;
};
