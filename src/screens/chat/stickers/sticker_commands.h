#pragma once

#include "providers/chat/messages/message_order.h"
#include "sticker_pack_card.h"
#include "utils/turns.h"
#include "widgets/toast/app_toast.h"

#include <QCoroTask>
#include <QPointer>
#include <QQuickItem>

class SessionProviders;
class StickerEffects;
class Texts;

// What the user does with the stickers of an open chat. An installation goes on when the chat is closed; then only its failure
// is told.
class StickerCommands : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")

public:
    StickerCommands(SessionProviders &providers, AppToast &toast, const Texts &texts);

    // Plays the effect of a premium sticker from where it lies; the others show their pack.
    Q_INVOKABLE void press(const MessagePtr &message, QQuickItem *sticker);
    Q_INVOKABLE void explainHidden();                       // why there is only a placeholder
    Q_INVOKABLE void install(const StickerPackCard &pack);

signals:
    void packWanted(const StickerPackCard &pack);

private:
    QCoro::Task<> find(MessagePtr message, QPointer<QQuickItem> sticker);
    void play(const QString &address, const Message &message, const QQuickItem &sticker);
    void showPack(const Message &message);
    QCoro::Task<> installNow(StickerPackCard pack);

    SessionProviders &m_providers;
    AppToast &m_toast;
    const Texts &m_texts;
    bool m_isFinding = false;
    Turns m_life;
};
