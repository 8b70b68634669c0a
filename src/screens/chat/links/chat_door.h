#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>

class AppToast;
class SessionProviders;
class Texts;
struct Chat;

// Finds a chat of which only an id is known, for whoever shows it. The latest that is asked for counts.
class ChatDoor : public QObject
{
    Q_OBJECT

public:
    ChatDoor(SessionProviders &providers, AppToast &toast, const Texts &texts);

    void open(qint64 chatId, bool isAnswer = false);        // it need not be listed
    void openWith(qint64 userId);                           // the personal chat with anybody; it is made when there is none

signals:
    void opened(const Chat &chat, bool isAnswer);           // to what the user has just chosen on a card or in a question

private:
    QCoro::Task<> fetch(qint64 chatId, bool isAnswer);
    QCoro::Task<> obtain(qint64 userId);

    SessionProviders &m_providers;
    AppToast &m_toast;
    const Texts &m_texts;
    Turns m_life;
};
