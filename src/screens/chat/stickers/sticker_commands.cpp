#include "sticker_commands.h"

#include "l10n/texts.h"
#include "providers/chat/chat_provider.h"
#include "providers/emoji/sticker_provider.h"
#include "providers/session_providers.h"
#include "services/transport/failure_words.h"
#include "utils/background.h"
#include "utils/clock.h"
#include "widgets/engine/engine_object.h"
#include "widgets/window/sticker_effects.h"

#include <QQuickWindow>

using namespace std::chrono_literals;

static constexpr milliseconds longestSurprise = 1s;         // a card that comes later opens over nobody who writes on

static bool isWriting(const QQuickItem &sticker)
{
    const QQuickItem *focus = sticker.window() ? sticker.window()->activeFocusItem() : nullptr;
    return focus && focus->flags().testFlag(QQuickItem::ItemAcceptsInputMethod);
}

StickerCommands::StickerCommands(SessionProviders &providers, AppToast &toast, const Texts &texts)
    : m_providers(providers), m_toast(toast), m_texts(texts)
{
}

void StickerCommands::press(const MessagePtr &message, QQuickItem *sticker)
{
    if (!m_isFinding)
        inBackground(find(message, sticker));
}

QCoro::Task<> StickerCommands::find(MessagePtr message, QPointer<QQuickItem> item)
{
    const Turn life = m_life.current();
    const milliseconds asked = Clock::current().elapsed();
    m_isFinding = true;
    const QString effect = co_await m_providers.stickers.findEffect(message);
    if (!life.isCurrent())
        co_return;
    m_isFinding = false;
    if (!item)
        co_return;
    if (!effect.isNull())
        play(effect, *message, *item);
    else if (Clock::current().elapsed() - asked < longestSurprise || !isWriting(*item))
        showPack(*message);
}

void StickerCommands::play(const QString &address, const Message &message, const QQuickItem &sticker)
{
    if (StickerEffects::canPlay(address))
        engineObject<StickerEffects>(qmlEngine(&sticker))->play(address, sticker.mapRectToScene(sticker.boundingRect()));
    else
        showPack(message);
}

void StickerCommands::showPack(const Message &message)
{
    const QString folder = StickerPackCard::folderOf(message.stickerPath);
    if (!folder.isEmpty())
        emit packWanted(StickerPackCard::of(folder, m_providers.stickers.packForFolder(folder)));
}

void StickerCommands::explainHidden()
{
    m_toast.show(m_texts.get<"adultSticker">());
}

void StickerCommands::install(const StickerPackCard &pack)
{
    inBackground(installNow(pack));
}

QCoro::Task<> StickerCommands::installNow(StickerPackCard pack)
{
    const Turn life = m_life.current(), account = m_providers.chat.session().generation.current();
    const QPointer<AppToast> toast = &m_toast;
    StickerProvider &stickers = m_providers.stickers;
    QString fault, cause;
    try {
        const QJsonObject answer = co_await stickers.service.importPack(pack.folder);
        const std::optional<qint64> packId = json::strictInt(answer["pack_id"]);
        if (!packId)
            co_return;                                      // there is nothing to install
        const bool isInstalled = co_await stickers.installPack(*packId);
        if (!isInstalled)
            fault = cause = fixedText<"packNotInstalled">();
    } catch (const std::exception &failure) {
        fault = fixedText<"fileError">().arg(failureWords(failure));
        cause = QString::fromUtf8(failure.what());
    }
    if (!fault.isNull())
        DebugLogService::general(QStringLiteral("[Stickers] chat install error (installed=false): ") + cause);
    if (!toast || !account.isCurrent())
        co_return;
    if (!fault.isNull())
        toast->tell(fault, true);
    else if (life.isCurrent())
        toast->tell(fixedText<"packInstalled">());
}
