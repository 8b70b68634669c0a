#include "channel_sharing.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/session_providers.h"
#include "screens/chat/recipients/forwarding.h"
#include "screens/settings/errand.h"
#include "texts/interface_text.h"
#include "utils/background.h"

void ChannelSharing::shareInApp(const QString &text)
{
    inBackground(send(text));
}

QCoro::Task<> ChannelSharing::send(QString text)
{
    const Turn life = m_life.current();
    const Errand errand(qmlEngine(this));
    TextSender &sender = engineObject<SessionProviders>(qmlEngine(this))->chat.sender();
    const QList<qint64> chatIds = co_await engineObject<Forwarding>(qmlEngine(this))->pickForwardRecipients(0);
    if (chatIds.isEmpty() || !life.isCurrent())
        co_return;
    const TextSender::Options plain;
    for (const qint64 chatId : chatIds) {
        if (!errand.counts())
            co_return;
        co_await sender.sendMessage(chatId, text, plain);
    }
    if (life.isCurrent())
        errand.say(chatIds.size() == 1 ? fixedText<"channelSent">() : fixedText<"channelSentToMany">().arg(chatIds.size()));
}
