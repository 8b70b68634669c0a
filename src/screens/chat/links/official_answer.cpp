/*
 * Posts the action named by an answer link and tells how it went. give() opens an address without
 * a token as a page and hands any other to send(), which marks itself busy, posts, and turns the
 * reply or the exception into a text. While the question is still there, that text goes to a
 * toast; once it has been left, a failure goes out through linkedPlaces.refused instead.
 */
#include "official_answer.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/links/linked_places.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/session_providers.h"
#include "screens/chat/text/link_opener.h"
#include "services/transport/api_service.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/public_links.h"
#include "widgets/toast/app_toast.h"

using namespace Qt::StringLiterals;

void OfficialAnswer::give(const QString &address, const MessagePtr &question)
{
    // A second press is dropped until the first has its outcome: send() sets the flag before it
    // first waits.
    if (m_isSending)
        return;
    if (AnswerLink::of(address).token.isNull())
        engineObject<LinkOpener>(qmlEngine(this))->open(address);
    else
        inBackground(send(address, question->chatId));
}

QCoro::Task<> OfficialAnswer::send(QString address, qint64 chatId)
{
    SessionProviders &providers = *engineObject<SessionProviders>(qmlEngine(this));
    // Taken before the wait, to be compared with the state after it.
    const Turn life = m_life.current(), session = providers.chat.session().generation.current();
    const AnswerLink link = AnswerLink::of(address);
    ToastOptions options;
    QString told;
    bool isGiven = false;
    setSending(true);
    try {
        co_await providers.api.post("/l/"_L1 + link.token + u'/' + link.action);
        isGiven = true;
        told = fixedText<"answerSent">();
    } catch (const ApiException &error) {
        // A 404 or 405 leaves told null and isError false, so the address is opened as a page
        // below and the messages are still refreshed. A 410 has a text but isn't an error either.
        if (error.status == 410) {
            told = fixedText<"answerLinkUsed">();
        } else if (error.status != 404 && error.status != 405) {
            told = error.message.isEmpty() ? fixedText<"couldNotSendAnswer">() : error.message;
            options.isError = true;
        }
    } catch (const std::exception &) {
        told = fixedText<"noServer">();
        options.isError = true;
    }
    if (!life.isCurrent()) {                                // the question has been left
        if (!isGiven && session.isCurrent())
            emit providers.linkedPlaces.refused(chatId, told.isNull() ? fixedText<"couldNotSendAnswer">() : told);
        co_return;
    }
    setSending(false);
    if (told.isNull())                                      // an older service answers on its page
        engineObject<LinkOpener>(qmlEngine(this))->open(address);
    else
        engineObject<AppToast>(qmlEngine(this))->show(told, options);
    if (!options.isError)                                   // only the message itself says that it is answered
        inBackground(providers.chat.loader().refreshMessages(chatId));
}

void OfficialAnswer::setSending(bool isSending)
{
    m_isSending = isSending;
    emit changed();
}
