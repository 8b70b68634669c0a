/*
 * Puts a message list on a QML page over a test database and service, and lets a test fill, close
 * and reopen it. The constructor runs given.begin() before anything uses the client, and stores
 * the messages before open() makes the list. view(), shows() and sees() need an open list.
 */
#pragma once

#include "database/database_service.h"
#include "kit/manual_clock.h"
#include "kit/test_providers.h"
#include "kit/window/stage.h"
#include "providers/chat/signed_in.h"
#include "screens/chat/list/conversation_list.h"

extern void qml_register_types_Kolta_Screens();
[[gnu::used]] static void (*const screensModule)() = qml_register_types_Kolta_Screens;      // or the linker drops it

// Anna's chat with Boris in a window, with as many stored messages as wanted: one every three hours.
class ConversationStage : public QObject
{
    Q_OBJECT
public:
    explicit ConversationStage(int stored, bool isJumping = false) : m_isJumping(isJumping)
    {
        given.begin();
        providers.emplace(*given.client);
        glideWindow.emplace(providers->all.mediaDims);
        // With 600 stored, message 1 is 1800 hours old, or 75 days, and message 600 is 3 hours
        // old.
        for (int i = 0; i < stored; ++i)
            messages.append(textMessage(i + 1, clock.now().addSecs((i - stored) * 3 * 3600), textOf(i)));
        store(messages);
        open();
    }
    ~ConversationStage() { close(); }

    void open()
    {
        list = std::make_unique<ConversationList>(providers->all, *glideWindow, stage.look.texts, given.chat, m_isJumping);
        list->setProperty("bottomBarHeight", 64);
        QQuickItem &page = stage.driver.item("page");
        page.setProperty("textOf", QVariant::fromValue<QObject *>(this));
        page.setProperty("list", QVariant::fromValue(list.get()));
    }
    // The page lets go of the list first, so that QML isn't left with one that is being destroyed.
    void close()
    {
        stage.driver.item("page").setProperty("list", QVariant::fromValue<ConversationList *>(nullptr));
        list.reset();
    }

    Message textMessage(qint64 id, const QDateTime &time, const QString &text) const
    {
        Message message = messageOf(id, given.chat, given.boris, time);
        message.text = text;
        return message;
    }
    // The repeats run 0, 7, 14, 21, 5 and so on, at most 22, so neighbouring texts differ in
    // length.
    static QString textOf(int i) { return QStringLiteral("message %1 ").arg(i + 1) + QStringLiteral("and so on ").repeated(i * 7 % 23); }

    void store(const QList<Message> &changed) { resultOf(given.client->engine->database.upsertMessages(changed)); }
    EndlessList &view() { return *list->view(); }
    // Loaded, though perhaps out of sight; sees() asks for a row in the visible part.
    bool shows(qint64 id) { return list->displayed().indexOf(id) >= 0; }
    bool sees(qint64 id)
    {
        const QRectF row = view().rowRect(id);
        return !row.isNull() && row.bottom() > 0 && row.top() < view().bottomLine();
    }

    Q_INVOKABLE QString text(const QVariant &message) const
    {
        const auto shown = message.value<MessagePtr>();
        return shown ? shown->text : QString();
    }

    // Members are destroyed in reverse order, so those declared later may rely on the earlier
    // ones.
    ManualClock clock;
    AnnaAndBoris given;
    std::optional<TestProviders> providers;
    Stage stage{QStringLiteral("screens/chat/list/Conversation.qml"), {500, 700}};
    std::optional<GlideWindow> glideWindow;
    QList<Message> messages;
    std::unique_ptr<ConversationList> list;

private:
    const bool m_isJumping;
};
