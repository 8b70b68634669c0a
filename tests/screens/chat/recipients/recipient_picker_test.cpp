/*
 * Covers forwarding a message from the order of the offered chats up to the request and its toast.
 * The first tests call the ordering, the store of recent recipients and the plural forms directly;
 * the others open the picker in a real window from a message's context menu and drive it by
 * keyboard and mouse. Recent recipients link the two: a successful forward records them, and the
 * next picker offers them first.
 */
#include "providers/chat/list/chat_list.h"
#include "screens/chat/chat_of_two.h"
#include "screens/chat/recipients/forwarding.h"
#include "services/chat/recent_recipients_service.h"

#include <QKeyEvent>

using namespace Qt::StringLiterals;

using Ids = QList<qint64>;

namespace {

ChatPtr chat(qint64 id, const QString &name, const QString &type = u"group"_s)
{
    Chat chat;
    chat.id = id;
    chat.name = name;
    chat.type = type;
    return std::make_shared<const Chat>(chat);
}

Ids idsOf(const QList<Recipient> &recipients)
{
    Ids ids;
    for (const Recipient &recipient : recipients)
        ids.append(recipient.chatId);
    return ids;
}

} // namespace

// Choosing to whom something is sent on, and sending messages there.
class RecipientPickerTest : public QObject, ChatOfTwo
{
    Q_OBJECT

    standin::Id m_message = 0;
    standin::Id m_clara = 0;                                // the chat with her
    standin::Id m_group = 0;

    // A new service over the window's own preferences and account scope, so it reads and writes
    // the same stored list as the window.
    static RecentRecipientsService recents(HomeWindow &home) { return RecentRecipientsService(AccountPrefs(home.account.preferences, home.account.accounts.scope())); }
    // Empty both for an unknown chat and for one without a last message, so it can be asked again
    // and again while waiting.
    QString newest(HomeWindow &home, standin::Id chat)
    {
        const ChatPtr found = home.list().getChat(chat);
        return found && found->lastMessage ? found->lastMessage->text : QString();
    }
    void openPicker(HomeWindow &home)
    {
        home.openChat(m_chat);
        home.driver().item(u"bubble%1"_s.arg(m_message));
        askAgain(home);
    }
    // Needs the chat to be open with the message in it; openPicker sees to that the first time.
    void askAgain(HomeWindow &home)
    {
        home.driver().click(u"bubble%1"_s.arg(m_message), Qt::RightButton);
        home.driver().click(u"forwardItem"_s);
        home.driver().item(u"recipientSearch"_s);
    }
    static QString text(HomeWindow &home, const QString &item) { return home.driver().item(item).property("text").toString(); }

private slots:
    // Qt Test runs this before each test function and each data row, so chats and recents never
    // carry over.
    void init()
    {
        begin();
        m_clara = m_service->personalChat(m_anna, m_service->addUser(u"Clara"_s));
        m_group = m_service->group(u"Соседи"_s, m_boris, {m_anna});
        for (const standin::Id chat : {m_clara, m_group})   // who has nothing to read isn't listed
            m_service->write(m_anna, chat, u"-"_s);
        m_message = m_service->write(m_boris, m_chat, u"Встречаемся в семь"_s);
    }

    void ordersRecipients()
    {
        Stage stage(u"Item {}"_s);
        stage.look.localeProvider.setLocale(u"en"_s);
        const QList<ChatPtr> chats{chat(9, u"Nine"_s), chat(7, u"Семь"_s), chat(3, u"Anna"_s, u"personal"_s), chat(5, u"Five"_s), chat(8, u"Eight"_s)};
        // Chat 8 is excluded and 3 is the chat with oneself. The quick row is 3 and then the
        // recents 5 and 9; the full list repeats these and ends with 7, the one left over.
        const RecipientOffer offer{.chats = chats, .myUserId = 1, .selfChatId = 3, .excludedChatId = 8, .recentIds = {5, 9}};
        const RecipientRows all = recipientRows(offer, {}, stage.look.texts);
        QCOMPARE(idsOf(all.quick), Ids({3, 5, 9}));
        QCOMPARE(idsOf(all.all), Ids({3, 5, 9, 7}));
        QCOMPARE(all.all[0].name, u"Saved Messages"_s);
        // The search ignores case, also in Cyrillic, and leaves no quick row while it is active.
        const RecipientRows found = recipientRows(offer, u"сЕм"_s, stage.look.texts);
        QCOMPARE(idsOf(found.all), Ids({7}));
        QVERIFY(found.quick.isEmpty());
        RecipientOffer unused = offer;
        // An id that matches no offered chat counts as no recents at all, and then even the notes
        // to oneself get no quick row.
        unused.recentIds = {100};
        QVERIFY(recipientRows(unused, {}, stage.look.texts).quick.isEmpty());
    }

    void remembersRecents()
    {
        QTemporaryDir folder;
        Preferences preferences(folder.filePath(u"preferences.json"_s));
        RecentRecipientsService recents(AccountPrefs(preferences, AccountScope(0)));
        // Zero and negative ids are not kept.
        recents.record({0, -4});
        QVERIFY(recents.get().isEmpty());
        recents.record({9, 5});
        // Recording 5 again moves it to the front and doesn't store it twice.
        recents.record({5});
        QCOMPARE(recents.get(), Ids({5, 9}));
        Ids many;
        // Fourteen ids, 20 to 33. With 8 put in front the last one, 33, falls out, so the list
        // holds fourteen at most.
        for (qint64 id = 20; id < 34; ++id)
            many.append(id);
        recents.record(many);
        recents.record({8});
        QCOMPARE(recents.get(), Ids({8}) + many.first(13));
    }

    void countsMessages()
    {
        // Russian picks the form by the last digit, 1 in 21 and 2 in 22, but the numbers from 11
        // to 14 take the third form, hence 12.
        QCOMPARE(messagesRu(21), u"21 сообщение"_s);
        QCOMPARE(messagesRu(22), u"22 сообщения"_s);
        QCOMPARE(messagesRu(12), u"12 сообщений"_s);
    }

    void forwardsByKeyboard()
    {
        HomeWindow home(*m_service, m_anna);
        openPicker(home);
        QCOMPARE(text(home, u"pickerSubtitle"_s), u"1 сообщение"_s);
        // The chat that the message comes from is not offered.
        QVERIFY(!home.driver().find(u"recipient%1"_s.arg(m_chat)));
        QVERIFY(!home.driver().find(u"quickRecipients"_s));
        home.driver().press(Qt::Key_Return);                // nothing is chosen: nothing happens
        home.driver().type(u"clar"_s);
        QCOMPARE(text(home, u"recipientsTitle"_s), u"НАЙДЕНО"_s);
        // With a search text, Return chooses the first match and clears the search, which the
        // title shows; it doesn't send yet.
        home.driver().press(Qt::Key_Return);
        QCOMPARE(text(home, u"recipientsTitle"_s), u"ВСЕ ЧАТЫ"_s);
        QVERIFY(text(home, u"submitRecipients"_s).endsWith(u" · 1"_s));
        home.driver().press(Qt::Key_Down);                  // the notes to oneself
        home.driver().press(Qt::Key_Down);                  // the group
        home.driver().press(Qt::Key_Space);
        QVERIFY(text(home, u"submitRecipients"_s).endsWith(u" · 2"_s));
        home.driver().press(Qt::Key_Up);
        home.driver().press(Qt::Key_Up);                    // back to the search
        home.driver().type(u"zzz"_s);
        home.driver().item(u"nobodyFound"_s);
        // The search has to be emptied first: with text in it Return would choose, and only with
        // an empty field and something chosen does it send.
        home.driver().press(Qt::Key_A, Qt::ControlModifier);
        home.driver().press(Qt::Key_Delete);
        home.driver().press(Qt::Key_Return);
        for (const standin::Id chat : {m_clara, m_group})
            QVERIFY(waitUntil([&] { return newest(home, chat) == "Встречаемся в семь"; }));
        QVERIFY(waitUntil([&] { return home.stage.toast() == "Сообщение переслано"; }));
        // Kept in the order of choosing: Clara was first, the group second.
        QCOMPARE(recents(home).get(), Ids({m_clara, m_group}));
        QVERIFY(waitUntil([&] { return !home.driver().find(u"recipientPicker"_s); }));

        home.driver().click(u"composerInput"_s);
        // Remembered so that closing the picker with Escape can be shown to give the focus back to
        // the same item.
        const QQuickItem *focused = home.stage.window->activeFocusItem();
        askAgain(home);                                     // now they come first
        home.driver().click(u"quick%1"_s.arg(m_clara), Qt::RightButton);        // which means nothing here
        home.driver().click(u"quick%1"_s.arg(m_clara));
        QVERIFY(text(home, u"submitRecipients"_s).endsWith(u" · 1"_s));
        home.driver().press(Qt::Key_Escape);
        QVERIFY(waitUntil([&] { return !home.driver().find(u"recipientPicker"_s); }));
        QCOMPARE(home.stage.window->activeFocusItem(), focused);
    }

    void choosesTheFirstFound()
    {
        // Enough matches to make the list long, so that scrolling to its end takes the first one
        // away from the top of the view.
        for (int i = 0; i < 20; ++i)
            m_service->write(m_anna, m_service->personalChat(m_anna, m_service->addUser(u"Пётр %1"_s.arg(i))), u"-"_s);
        HomeWindow home(*m_service, m_anna);
        openPicker(home);
        home.driver().type(u"пётр"_s);
        QQuickItem &list = home.driver().item(u"recipients"_s);
        QMetaObject::invokeMethod(&list, "positionViewAtEnd");
        // The first press chooses a recipient. The second is the repeat of a key held down, which
        // must not send, though an empty search with a choice would otherwise do so.
        for (const bool isRepeated : {false, true}) {
            // Built by hand because the auto-repeat flag has to be set.
            QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, u"\r"_s, isRepeated);
            QCoreApplication::sendEvent(home.stage.window.get(), &enter);
        }
        QVERIFY(text(home, u"submitRecipients"_s).endsWith(u" · 1"_s));
        QVERIFY(home.driver().item(u"submitRecipients"_s).isEnabled());     // it still asks
    }

    void aRefusalIsTold_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QString>("reason");
        QTest::newRow("not allowed") << 403 << u"Нельзя писать в этот чат"_s;
        QTest::newRow("deleted meanwhile") << 404 << u"Сообщение не найдено"_s;        // no user is missing
    }
    void aRefusalIsTold()
    {
        QFETCH(int, status);
        QFETCH(QString, reason);
        HomeWindow home(*m_service, m_anna);
        openPicker(home);
        // Set up after the picker is open and before the click, so the forward meets this refusal.
        m_service->on(u"POST"_s, u"/messages/forward"_s).answer(status, {{u"message"_s, reason}});
        home.driver().click(u"recipient%1"_s.arg(m_group));
        home.driver().click(u"submitRecipients"_s);
        QVERIFY(waitUntil([&] { return home.stage.toast() == reason; }));
        // The group still ends with the "-" from init, so the refused message was not left in the
        // chat list.
        QCOMPARE(newest(home, m_group), u"-"_s);
        // Recipients are remembered after a success, not when the button is clicked.
        QVERIFY(recents(home).get().isEmpty());
    }

    void pictures_data()
    {
        WindowLook::addRows({1100, 720});
    }

    void pictures()
    {
        // Names that strain the layout: a very long one, one with an emoji, and Latin and Cyrillic
        // letters, with and without accents.
        for (const char *name : {"Мария Константинопольская-Задунайская", "Денис 🎸", "Olga", "Пётр", "Эмиль", "Zoé"})
            m_service->write(m_anna, m_service->personalChat(m_anna, m_service->addUser(QString::fromUtf8(name))), u"-"_s);
        HomeWindow home(*m_service, m_anna, WindowLook::ofRow());
        // Recorded before the picker opens, so that the pictures have a quick row and its button
        // can be clicked.
        recents(home).record({m_group, m_clara});
        openPicker(home);
        const auto picture = [&](const QString &name) {
            pass(500);
            home.driver().picture(u"recipients-%1-%2"_s.arg(QLatin1String(QTest::currentDataTag()), name));
        };
        picture(u"1"_s);
        home.driver().click(u"quick%1"_s.arg(m_clara));
        QVERIFY(text(home, u"submitRecipients"_s).endsWith(u" · 1"_s));
        home.driver().press(Qt::Key_Down);
        picture(u"2-chosen"_s);
        home.driver().click(u"recipientSearch"_s);
        home.driver().type(u"ри"_s);
        picture(u"3-found"_s);
        // Added to the text already there, so the search is now "риzz", which no name contains.
        home.driver().type(u"zz"_s);
        picture(u"4-nobody"_s);
    }
};

QTEST_MAIN(RecipientPickerTest)
#include "recipient_picker_test.moc"
