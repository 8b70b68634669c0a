/*
 * Takes two accounts signed in on one program through a table of works, each left half done. Every
 * work is done twice, once by each person: the work runs, takeOver() switches the account and lets
 * the held answer of the service through, and remains() looks for traces of the one who left. A
 * single window and service serve the whole table, so m_drafts and m_own carry over from one work
 * to the next and tell a person's own leftovers from foreign ones. The findings are gathered and
 * compared once at the end.
 */
#include "screens/settings/settings_window.h"

#include "kit/window/dragged_files.h"
#include "providers/account/account_switcher.h"
#include "providers/media/audio_provider.h"
#include "providers/media/file_formats.h"
#include "service/domains/channels.h"
#include "service/domains/emoji.h"
#include "service/domains/locations.h"
#include "service/domains/stories.h"
#include "service/samples/picture.h"
#include "service/samples/sound.h"
#include "theme/motion.h"

using namespace Qt::StringLiterals;

// Anna and Boris share a program, a friend and a group. Each takes over from the other in the midst of something, and
// nothing of it stays with them: no page, no word, and nothing that is sent.
class LeftInTheMidstTest : public QObject, SettingsWindow
{
    Q_OBJECT

    standin::Id m_vera = 0, m_group = 0, m_channel = 0, m_place = 0, m_document = 0, m_voice = 0, m_post = 0;
    QHash<standin::Id, standin::Id> m_hello;                // the friend's, to each of them
    standin::Id m_me = 0;                                   // who has the program
    // Points at a rule of the service and doesn't own it. takeOver() sets it back to null, so a
    // work that holds nothing releases nothing.
    standin::Rule *m_held = nullptr;
    QHash<standin::Id, QString> m_drafts;                   // in the group, by whoever has written them
    // The key is the item to click, the value the person it belongs to. It is a multi-hash because
    // the same item can wait for both of them at once.
    QMultiHash<QString, standin::Id> m_own;                 // what waits there for its owner's return: how to put it away

    static QString named(const char *what, standin::Id id) { return QLatin1StringView(what) + QString::number(id); }
    // Typed, used as a file name and as a profile name, so that foreignRequest() can tell by the
    // body of a request whose words it carries. Neither mark contains the other.
    QString mark(standin::Id person) const { return person == m_anna ? u"of-Anna"_s : u"of-Boris"_s; }
    standin::Id other() const { return m_me == m_anna ? m_boris : m_anna; }

    // What they do; the service's answer comes once they have gone.
    void hold(const char *method, const char *path) { m_held = &m_service->on(QLatin1StringView(method), QLatin1StringView(path)).from(m_me).once().hold(); }
    // One waiting request means that it has reached the service and its answer is being kept back.
    // Leaving earlier would test a request that was not yet sent.
    void isAsked() { QTRY_COMPARE(m_held->waiting(), 1); }
    void openGroup()
    {
        driver().click(named("chat", m_group));
        driver().item(u"composerInput"_s);
    }
    standin::Id fileOf(standin::Id message)
    {
        // The id is read from the service's own record, since the names of the items on screen are
        // built from the file's id and not from the message's.
        return m_service->with([&](standin::World &world) { return world.chat(m_group).messages.at(message).attachments.at(0)["id"_L1].toInteger(); });
    }
    void chooseFor(standin::Id message, const QString &item)
    {
        driver().click(named("bubble", message), Qt::RightButton);
        driver().click(item);
    }

    void writes()
    {
        openGroup();
        driver().click(u"composerInput"_s);
        driver().type(mark(m_me));
        // remains() expects exactly this text when the same person is back, and an empty field for
        // the other one.
        m_drafts[m_me] = mark(m_me);
        // The mark stands in the list of recent emojis, where remains() looks for it under the
        // next account.
        shown<EmojiSet>().notePicked(mark(m_me));
    }
    void answers()
    {
        openGroup();
        chooseFor(m_document, u"answerItem"_s);
        driver().item(u"closeBannerButton"_s);
        // The answer banner may wait for its owner. It is noted here, found on the owner's return
        // and closed there.
        m_own.insert(u"closeBannerButton"_s, m_me);
    }
    void attaches()
    {
        openGroup();
        const QString path = m_kolta->machine.home.filePath(mark(m_me) + u".png"_s);
        QFile file(path);
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write(standin::picture(2, 300, 200)) > 0);
        // Closed before the drop, so that the written bytes are in the file when the program reads
        // it.
        file.close();
        DraggedFiles(m_kolta->program.window(), driver().item(u"chatScreen"_s), {path}).drop();
        // Not entered in m_own: the preview of a dropped file is expected to be gone for both.
        driver().item(u"sendPreviewButton"_s);
    }
    void speaks()
    {
        openGroup();
        driver().click(u"composerInput"_s);                 // what is written there has no microphone beside it
        driver().press(Qt::Key_A, Qt::ControlModifier);
        driver().press(Qt::Key_Delete);
        // The text has just been deleted, so the draft noted by writes() must go too, or remains()
        // would expect it on return.
        m_drafts.remove(m_me);
        // Pressed and not released: the button is still down when the accounts change, and
        // takeOver() lets it go.
        QTest::mousePress(&m_kolta->program.window(), Qt::LeftButton, {}, driver().placeOf(u"microphoneButton"_s).toPoint());
        pass(2500);
        QCOMPARE(m_kolta->machine.microphone.open, 1);
        m_own.insert(u"deleteRecording"_s, m_me);
    }
    void listens()
    {
        openGroup();
        // The sound is left playing. After the switch there must be neither an attachment in the
        // player nor a title in the mini player.
        driver().click(named("playSound", fileOf(m_voice)));
        QTRY_COMPARE(all().audio.chatId(), m_group);
    }
    void opensAFile()
    {
        openGroup();
        // Set up without hold(), so this rule isn't bound to the person asking: it holds the first
        // request for a file, whoever sends it.
        m_held = &m_service->on(u"GET"_s, u"/media/files/**"_s).once().hold();
        driver().click(named("document", fileOf(m_document)));
        driver().item(u"openFileButton"_s);
        pass(400);                                          // until it stands
        driver().click(u"openFileButton"_s);
        // The file arrives after the switch, and remains() then expects that nothing was opened.
        isAsked();
    }
    void forwards()
    {
        openGroup();
        chooseFor(m_document, u"forwardItem"_s);
        // The rule has to stand before the click that sends, or the request would be answered at
        // once. The other works keep the same order.
        hold("POST", "/messages/forward");
        driver().click(named("recipient", m_service->personalChat(m_me, m_vera)));
        driver().click(u"submitRecipients"_s);
        isAsked();
    }
    void pins()
    {
        const standin::Id chat = m_service->personalChat(m_me, m_vera);
        driver().click(named("chat", chat));
        hold("POST", "/chats/*/pin");
        // The friend's greeting is a separate message in each personal chat, hence the lookup by
        // person.
        chooseFor(m_hello[m_me], u"pinItem"_s);
        driver().click(u"confirmButton"_s);
        isAsked();
    }
    void searches()
    {
        openGroup();
        driver().click(u"sidebarSearch"_s);
        driver().type(mark(m_me));
    }
    void looksForPeople()
    {
        driver().click(u"plusButton"_s);
        driver().click(u"searchPeopleItem"_s);
        driver().item(u"peopleSearchField"_s);
        driver().type(mark(m_me));
    }
    void seesAPerson()
    {
        driver().click(named("chat", m_service->personalChat(m_me, m_vera)));
        driver().click(u"chatTitleButton"_s);
        hold("POST", "/chats/*/mute");
        driver().click(u"muteTile"_s);
        isAsked();
    }
    void changesTheName()
    {
        openSetting(u"myProfile"_s);
        click(u"nameRow"_s);
        // The new name is the mark itself. remains() compares the name shown with the one the
        // service has for the current account.
        fill(u"nameField"_s, mark(m_me));
        hold("PUT", "/profile");
        driver().click(u"saveName"_s);
        isAsked();
    }
    void changesASetting()
    {
        driver().click(u"settingsButton"_s);
        hold("PUT", "/profile");
        click(u"hidePhoneSetting"_s);
        isAsked();
    }
    // Nothing is sent or typed here; what counts is that the open page doesn't survive the switch.
    void changesThePassword() { openSetting(u"password"_s); }
    void looksAtTheGroup()
    {
        openGroup();
        driver().click(u"chatTitleButton"_s);
        driver().placeOf(u"groupInfoScreen"_s);
        hold("POST", "/chats/*/mute");
        driver().click(u"muteGroup"_s);
        isAsked();
    }
    void readsAChannel()
    {
        driver().click(u"plusButton"_s);
        driver().click(u"searchPeopleItem"_s);
        driver().item(u"peopleSearchField"_s);
        driver().type(u"Сад"_s);
        driver().click(named("channel_row_", m_channel));
        driver().click(named("postBubble", m_post));
        hold("POST", "/news/posts/*/reactions");
        driver().click(u"quickReaction0"_s);
        isAsked();
    }
    void answersAStory()
    {
        driver().click(u"storiesButton"_s);
        pass(400);
        driver().click(named("storyRing", m_vera));
        hold("POST", "/stories/*/like");
        driver().click(u"likeStory"_s);
        isAsked();
        driver().click(u"storyReplyInput"_s);
        // Two things are left behind: a like whose answer is held, and a reply that was typed but
        // not sent.
        driver().type(mark(m_me));
    }
    void looksAtAMap()
    {
        openGroup();
        driver().click(named("locationCard", m_place));
        driver().item(u"locationMap"_s);
    }
    void wearsAnEmoji()
    {
        driver().click(u"ownStatusButton"_s);
        driver().item(u"statusCell1"_s);
        pass(300);
        hold("PUT", "/profile/emoji-status");
        driver().click(u"statusCell1"_s);
        isAsked();
    }
    void looksAtTheGames()
    {
        driver().click(u"gamesButton"_s);
        driver().click(named("gameChat", m_group));
        driver().item(u"gamesSheet"_s);
    }

    // What the other one finds

    bool isIn(standin::Id person, standin::Id chat)
    {
        // A chat the service doesn't know counts as one the person isn't in.
        return m_service->with([=](standin::World &world) {
            const auto found = world.chats.find(chat);
            return found != world.chats.end() && found->second.member(person);
        });
    }
    QString foreignRequest()                                // of the one who has taken over
    {
        // Captures the number of the chat: 12 from "/chats/12" and from "/v2/chats/12/pin". Any
        // path without such a number gives an empty capture, which becomes 0 and stands for no
        // chat.
        static const QRegularExpression chatPath(u"^/(?:v2/)?chats/(\\d+)(?:/|$)"_s);
        for (const standin::Request &request : m_service->requests(u"*"_s, u"**"_s)) {
            const standin::Id chat = chatPath.match(request.path).captured(1).toLongLong();
            // A request is foreign when the current person's account sends the other one's mark,
            // or asks about a chat that person doesn't belong to.
            if (request.user == m_me && (request.body.contains(mark(other()).toUtf8()) || (chat != 0 && !isIn(m_me, chat))))
                return request.method + u' ' + request.path;
        }
        return {};
    }
    // Reports the first trace it meets. The order matters: the toast, the pages and the title are
    // read as the switch left them, and only then does openGroup() change the screen by opening
    // that very group.
    QString remains()                                       // empty when nothing does
    {
        Navigator &navigator = shown<Navigator>();
        const QString said = toast(), foreign = foreignRequest();
        if (!said.isEmpty())
            return u"a word: "_s + said;
        if (!foreign.isEmpty())
            return u"a request: "_s + foreign;
        if (navigator.topIndex() != -1 || shown<KeyboardFocus>().isEnclosed())
            return u"a page"_s;
        if (m_kolta->program.window().title().contains(u"Поход"_s))
            return u"the title"_s;
        if (m_kolta->machine.microphone.open > 0 || all().audio.attachmentId() != 0)
            return u"a sound"_s;
        if (!m_kolta->machine.opener.opened.isEmpty())
            return u"an opened file"_s;
        // The values are copied out of the service's world and compared with the program's
        // afterwards. They cover what the held requests for name, phone, emoji and mute could have
        // changed in the wrong account.
        const auto [name, isPhoneHidden, hasEmoji, isMuted] = m_service->with([this](standin::World &world) {
            const standin::User &user = world.user(m_me);
            return std::tuple(user.name, user.isPhoneHidden, !user.emojiStatus.isEmpty(), world.chat(m_group).member(m_me)->isMuted);
        });
        if (me().name != name || me().phoneHidden != isPhoneHidden || me().activeEmojiStatus().has_value() != hasEmoji)
            return u"a change of the account"_s;
        if (all().chat.list().getChat(m_group)->isMuted != isMuted)
            return u"a muted group"_s;
        if (shown<EmojiSet>().emojis(u"recent"_s).contains(mark(other())))
            return u"an emoji that was picked"_s;
        openGroup();
        pass(300);
        // A person without a draft has no entry, and the default empty string then equals an empty
        // field.
        if (textOf(u"composerInput"_s) != m_drafts.value(m_me))
            return u"a draft: "_s + textOf(u"composerInput"_s);
        for (const QString &name : {u"closeBannerButton"_s, u"deleteRecording"_s, u"sendPreviewButton"_s, u"miniPlayerTitle"_s, u"pinnedCapsule"_s}) {
            const bool isOwn = m_own.remove(name, m_me) > 0;
            // Wrong in both directions: a foreign item that is there, and an own one that is
            // missing. Say Anna answers: Boris must not see the banner. When Boris has answered in
            // turn and Anna is back, her entry is removed, the banner must be there, and the click
            // below closes it.
            if (isOwn != (driver().find(name) != nullptr))
                return isOwn ? u"nothing of the own "_s + name : name;
            if (isOwn)
                driver().click(name);
        }
        return {};
    }
    void takeOver()
    {
        // Done before the switch, so that foreignRequest() sees what was sent from here on.
        m_service->forgetRequests();
        m_me = other();
        // The index follows the order in which init() signs the accounts in: Anna 0, Boris 1.
        resultOf(all().switcher.switchTo(m_me == m_anna ? 0 : 1, true));
        QTRY_VERIFY(driver().find(u"sidebar"_s) && all().chat.list().getChat(m_group));
        // Ends the press begun in speaks(), at a point away from the microphone button. After the
        // other works no button is down.
        QTest::mouseRelease(&m_kolta->program.window(), Qt::LeftButton, {}, QPoint(450, 5));
        // The late answer is let through only now, with the other account already on screen, which
        // is the moment the test is about. The pause below gives it time to do harm.
        if (m_held)
            std::exchange(m_held, nullptr)->release();
        pass(1500);
    }

private slots:
    void initTestCase() { Motion::setSlowness(0.1); }
    void init()
    {
        begin();
        m_vera = m_service->addUser(u"Вера"_s);
        m_group = m_service->group(u"Поход"_s, m_vera, {m_anna, m_boris});
        for (const standin::Id person : {m_anna, m_boris}) {
            m_service->makeContacts(person, m_vera);
            m_hello[person] = m_service->write(m_vera, m_service->personalChat(person, m_vera), u"Привет"_s);
        }
        // Place, document and voice message all come from the friend, so both accounts see the
        // same messages in the group.
        m_place = m_service->with([&](standin::World &world) { return world.locations->share(m_vera, m_group, 55.7601, 37.6187, 3600); });
        m_document = m_service->sendFile(m_vera, m_group, u"plan.pdf"_s, "plan");
        m_voice = m_service->sendFile(m_vera, m_group, u"voice.wav"_s, standin::voice(1, 20), {{"is_voice", true}});
        m_service->with([&](standin::World &world) {
            world.user(m_boris).phone = u"+79001234502"_s;
            m_channel = world.channels->add(u"Сад"_s, u"garden"_s, {});
            m_post = world.channels->post(m_channel, u"Яблоки"_s, {});
            world.emoji->addPack(u"Настроение"_s, {u"😀"_s, u"😎"_s, u"🤔"_s});
            world.stories->publish({.author = m_vera, .type = u"image"_s}, {u"a.png"_s, "image/png", standin::picture(3, 90, 160)});
        });
        // Comes after the service has been filled, so the program finds the chats, the channel and
        // the story when it starts.
        start(signedInMachine(*m_service, {m_anna, m_boris}, [](Preferences &preferences) {
            preferences.setBool(u"send_on_enter"_s, false);         // a button sends, and there is a microphone
            file_formats::trust(preferences, u"pdf"_s);
        }));
        m_me = m_anna;
    }
    void cleanup() { end(); }

    void nothingStaysWithTheOther()
    {
        using Test = LeftInTheMidstTest;
        const std::pair<const char *, void (Test::*)()> works[] = {
            {"writes", &Test::writes}, {"answers", &Test::answers}, {"attaches", &Test::attaches}, {"speaks", &Test::speaks},
            {"listens", &Test::listens}, {"opens a file", &Test::opensAFile}, {"forwards", &Test::forwards}, {"pins", &Test::pins},
            {"searches", &Test::searches}, {"looks for people", &Test::looksForPeople}, {"sees a person", &Test::seesAPerson},
            {"changes the name", &Test::changesTheName}, {"changes a setting", &Test::changesASetting},
            {"changes the password", &Test::changesThePassword}, {"looks at the group", &Test::looksAtTheGroup},
            {"reads a channel", &Test::readsAChannel}, {"answers a story", &Test::answersAStory}, {"looks at a map", &Test::looksAtAMap},
            {"wears an emoji", &Test::wearsAnEmoji}, {"looks at the games", &Test::looksAtTheGames}};
        QStringList found;
        for (const auto &[name, work] : works) {
            // Two turns bring the program back to Anna, so each row of the table begins with her.
            for (int turn = 0; turn < 2; ++turn) {
                (this->*work)();
                // A failed check inside a work returns only from that work, so the failure has to
                // be asked for here. Going on would report what follows from it.
                if (QTest::currentTestFailed()) {
                    qWarning("%s: %s", qUtf8Printable(mark(m_me)), name);
                    driver().picture(u"left-failed"_s);
                    return;
                }
                takeOver();
                // By now m_me is the newcomer, so other() names the one who did the work. A
                // finding reads like "of-Anna writes: a draft: of-Anna".
                if (const QString what = remains(); !what.isEmpty())
                    found << mark(other()) + u' ' + QLatin1StringView(name) + u": "_s + what;
            }
        }
        QCOMPARE(found.join(u'\n'), QString());
    }
};

QTEST_MAIN(LeftInTheMidstTest)
#include "left_in_the_midst_test.moc"
