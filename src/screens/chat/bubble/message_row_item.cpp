/*
 * Keeps one row of the conversation in step with its message and its chat. A new message or chat
 * leads to rebuild(), which takes the surroundings and works out the look from them; refresh()
 * does so only if the surroundings differ. The entrance is taken once, when the component is
 * complete, while a text effect waits until the row can be seen. Changes are announced by signals,
 * mostly after a comparison with what was there before.
 */
#include "message_row_item.h"

#include "bubble_contents.h"
#include "platform/clipboard.h"
#include "widgets/text/text_selection_area.h"

#include <QQmlEngine>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

void MessageRowItem::setMessages(ConversationMessages *messages)
{
    if (messages == m_messages)
        return;
    // Otherwise the former chat would go on refreshing this row.
    if (m_messages)
        disconnect(m_messages, nullptr, this, nullptr);
    m_messages = messages;
    if (messages) {
        connect(messages, &ConversationMessages::changed, this, &MessageRowItem::refresh);
        // Rebuilt without a comparison, as the surroundings needn't differ when only the language
        // does.
        connect(messages, &ConversationMessages::languageChanged, this, &MessageRowItem::rebuild);
        connect(messages->deletion(), &MessageDeletion::changed, this, &MessageRowItem::leave);
    }
    emit messagesChanged();
    rebuild();
}

void MessageRowItem::setMessage(const MessagePtr &message)
{
    if (message == m_message)
        return;
    // The first message a row gets is no edit, even if it was edited long ago.
    const bool isEdited = message && m_message && message->editedAt && message->editedAt != m_message->editedAt;
    m_message = message;
    if (isEdited) {
        // The signal goes out twice: now, and when the 500 ms are over.
        m_editing.start(500ms, [this] { emit justEditedChanged(); });
        emit justEditedChanged();
    }
    emit messageChanged();
    takeEffect();
    rebuild();
}

void MessageRowItem::componentComplete()
{
    QQuickItem::componentComplete();
    if (m_message && m_messages) {
        // Only the first to ask is told, so this waits until both properties have been set.
        m_entrance = m_messages->takeEntrance(*m_message);
        engineObject<EmojiPictures>(qmlEngine(this))->log.logCustomEmoji(*m_message);
        emit entranceChanged();
        // A deletion may have begun before this row was there to hear of it.
        leave();
    }
}

void MessageRowItem::itemChange(ItemChange change, const ItemChangeData &data)
{
    if (change == ItemVisibleHasChanged)
        playEffect();
    QQuickItem::itemChange(change, data);
}

void MessageRowItem::takeEffect()
{
    const QJsonObject meta = m_message ? m_message->meta.value_or(QJsonObject()) : QJsonObject();
    const auto effect = koltaEffectFromId(meta["effect"_L1].toString());
    // An update of the message with the same effect keeps the object, and with it the knowledge
    // that it has played.
    if (effect == (m_textEffect ? m_textEffect->effect() : std::nullopt))
        return;
    if (m_textEffect)
        m_textEffect.release()->deleteLater();              // after the view that shows it
    m_textEffect = effect ? std::make_unique<TextEffect>(*effect) : nullptr;
    emit textEffectChanged();
    playEffect();
}

void MessageRowItem::playEffect()
{
    // Whatever holds the effect back doesn't use it up: a row that becomes visible later tries
    // again through itemChange().
    if (m_textEffect && !m_textEffect->hasPlayed() && isComponentComplete() && isVisible() && !engineObject<Theme>(qmlEngine(this))->isLite())
        m_textEffect->play();
}

void MessageRowItem::leave()
{
    const MessageDeletion::Leaving leaving = m_message ? m_messages->deletion()->leaving(m_message->id) : MessageDeletion::Leaving();
    if (leaving == m_leaving)
        return;
    m_leaving = leaving;
    emit leavingChanged();
}

QString MessageRowItem::writtenText() const
{
    return m_message ? captioned(*m_message, m_around.album).text : QString();
}

QString MessageRowItem::cardText() const
{
    const QString text = writtenText();
    if (!text.isEmpty() || !m_message || m_message->attachments.isEmpty())
        return text;
    const QString name = m_message->attachments.first().filename;
    return u"📎 "_s + (name.isEmpty() ? u"file"_s : name);
}

void MessageRowItem::copy()
{
    // Text selected in this row goes first; otherwise the whole text is copied.
    TextSelectionArea *area = TextSelectionArea::around(*this);
    if (area && area->selectsIn(*this))
        area->copy();
    else
        engineObject<Clipboard>(qmlEngine(this))->setText(writtenText());
}

void MessageRowItem::refresh()
{
    const bool isGone = !parentItem();                      // from the list, with others when the user jumps elsewhere
    // The signal concerns the whole chat, so rows whose surroundings are the same stop here.
    if (m_message && m_messages && !isGone && m_messages->around(*m_message) != m_around)
        rebuild();
}

void MessageRowItem::rebuild()
{
    if (!m_messages)
        return;
    const MessageLook before = m_look;
    if (m_message) {
        m_around = m_messages->around(*m_message);
        m_look = messageLook(*m_message, m_around, m_messages->texts());
    } else {
        m_look = MessageLook::loading();
    }
    if (!m_hasReactions && !m_look.reactions.list.isEmpty()) {
        m_hasReactions = true;
        // True only if the first reactions came while the row was already there, not if it was
        // made with them. Losing them and getting new ones doesn't count again.
        m_gotReactions = isComponentComplete();
    }
    const auto wait = m_message ? untilClock(*m_message) : std::nullopt;
    // Time alone changes the sign, and no signal tells of it. A text sent 2 s ago is rebuilt in 3
    // s; by then untilClock() gives nothing and the timer stops.
    if (wait && m_look.isMine)
        m_clock.start(*wait, [this] { rebuild(); });
    else
        m_clock.stop();
    if (m_look != before)
        emit lookChanged();
}
