/*
 * Walks through the running program step by step with pseudo-random input, so that a crash or dead
 * end can be found again from the seed. Each step first looks at what is on screen (hidden window,
 * PIN page, text field), then draws one action from a hash of the seed, the step number and a
 * purpose word, and then lets the program's clock and the service's run on by the same amount.
 * Deeds go to a log and to a short list of the latest ones, and the QML files seen pile up over
 * the walk. signIn() comes before the first step where the program starts at its login page, since
 * going home counts as done only with the chats on screen.
 */
#pragma once

#include "kit/manual_clock.h"
#include "kit/window/dragged_files.h"
#include "kit/window/program_window.h"
#include "service/samples/picture.h"
#include "service/samples/sample_talk.h"
#include "service/samples/sample_world.h"
#include "service_process.h"
#include "visible_controls.h"
#include "widgets/engine/engine_object.h"
#include "widgets/pages/navigator.h"
#include "widgets/video/video_surface.h"

#include <cmath>

// Somebody who presses whatever can be pressed, and most of all what they haven't tried yet. One seed, one way: a control
// is chosen by its name, so that one more or less on the page changes little.
class Walker
{
public:
    Walker(ProgramWindow &kolta, ServiceProcess &service, quint32 seed) : m_kolta(kolta), m_service(service), m_seed(seed)
    {
        // Each Walker starts this file anew, one folder above the executable, so a second run
        // overwrites the log of the first.
        m_log.setFileName(QCoreApplication::applicationDirPath() + "/../walk.log");
        // Unbuffered, so that the last step before a crash is already in the file.
        if (!m_log.open(QFile::WriteOnly | QFile::Truncate | QFile::Unbuffered))
            qFatal("the steps can't be written down");
    }

    void signIn(const QString &email)
    {
        // Nothing is clicked between the two texts: the login page itself has to put the focus on
        // its field and then, after Return, on that for the password. None of this goes through
        // note(), so the log begins after it.
        m_kolta.driver.item("loginField");
        m_kolta.driver.type(email);
        m_kolta.driver.press(Qt::Key_Return);
        m_kolta.driver.type("password");
        m_kolta.driver.press(Qt::Key_Return);
        m_kolta.driver.item("sidebar");
    }

    void step()
    {
        // Counted up before anything is drawn: the number is part of every draw, and one purpose
        // gives the same answer throughout a step.
        ++m_step;
        // Comes before the walker's own deed, so that this one may meet a page that has just
        // changed under it.
        if (chance("others", 7))
            note("   somebody else: " + m_service.letSomebodyAct());
        // The order matters: with the window away or the PIN page up nothing else would get
        // through, so these two leave nothing to chance. The chances after them are tried in turn,
        // each with what the earlier ones left. A drawn size is 380 to 1479 wide and 500 to 949
        // high. A draw that finds nothing to do, such as a drop without a chat, still lets time go
        // by.
        if (!window().isVisible() || window().visibility() == QWindow::Minimized)
            comeBack();
        else if (isAskedForPin())
            type("1234");
        else if (chance("home", 45))
            goHome();
        else if (chance("escape", 12))
            press(Qt::Key_Escape);
        else if (chance("wheel", 9))
            scroll();
        else if (chance("size", 60))
            resize(QSize(380 + random("width") % 1100, 500 + random("height") % 450));
        else if (chance("files", 50))
            dropFiles();
        else if (chance("tap", 50))
            tapNotification();
        else if (isWriting() && chance("words", 2))
            write();
        else
            pressSomething();
        // Between 300 and 1199 ms.
        live(300 + random("pause") % 900);
        if (chance("long", 40))
            live(15'000);
        // Gathered after the pause, when what the deed opened has had time to appear.
        m_visits += filesOf(*window().contentItem());
    }

    // "chat" presses the first one of them, whatever its id.
    bool pressOne(const QString &name)
    {
        // Cuts the id and whatever follows a space: "chat12" becomes "chat", and "confirmButton
        // deleteAccountDialog" becomes "confirmButton". Digits in the middle of a word stay.
        static const QRegularExpression rest("\\d* .*|\\d*$");
        // isForbidden() isn't asked here, as the caller names the control; only pressSomething()
        // keeps to it.
        for (const Control &control : controlsOf(window())) {
            if (QString(control.name).remove(rest) != name)
                continue;
            note("click " + control.name);
            m_kolta.driver.clickAt(control.place);
            return true;
        }
        return false;
    }

    // Leaves whatever is open, as a person can. Answers whether that went.
    bool goHome()
    {
        note("home");
        // At most 40 tries. Each first third of them is Escape, except in a call, and the others
        // look for a button that leads out; in turn they get past pages that answer to only one of
        // the two. A PIN is typed only where the page can't be cancelled.
        for (int tries = 0; tries < 40 && !isHome(); ++tries) {
            if (!window().isVisible() || window().visibility() == QWindow::Minimized)
                comeBack();
            else if (isAskedForPin() && !find("pinCancelButton"))
                type("1234");
            else if (tries % 3 == 0 && !isCalling())              // a question that it asks is answered then
                press(Qt::Key_Escape);
            else
                pressWayOut();
            // What was closed gets time to go before isHome() is asked again.
            live(700);
        }
        return isHome();
    }

    // The program as after its start, with its chats alone.
    bool tidyUp(int restMs = 120'000)                       // in which goes what is kept for a while
    {
        if (!goHome())
            return false;
        resize({500, 700});                                 // there the open chat covers the list, and has a way back
        live(500);
        // isHome() is content with an open chat, so the chat has to be closed here on its own.
        for (int tries = 0; tries < 5 && find("chatPane"); ++tries) {
            if (!pressOne("chatBackButton") && !pressOne("lockedBackButton"))
                press(Qt::Key_Escape);
            live(500);
        }
        // The answer is dropped: without a search there is no such button, and that is fine.
        pressOne("clearSidebarSearch");
        resize({1100, 720});
        // Takes the keyboard away from a text field that may still have it.
        window().contentItem()->forceActiveFocus();
        m_kolta.driver.turnWheel({100, 400}, 300);
        live(restMs);
        // Asked once more, because something may have opened during the rest.
        return isHome();
    }

    // Time goes by, for the service too, with a few frames for each second: that is enough for whatever moves to arrive.
    void live(int ms)
    {
        // 2500 ms go by as 1000, 1000 and 500. Clock and service advance in the same small parts,
        // so that timers on both sides fall due in nearly the right order. Zero or less does
        // nothing.
        for (; ms > 0; ms -= 1000) {
            const int part = std::min(ms, 1000);
            // The cast isn't checked: a ManualClock has to be the current clock while a Walker
            // lives.
            static_cast<ManualClock &>(Clock::current()).advance(milliseconds(part));
            m_service.pass(part);
            // With a film on screen each part costs 100 ms of real time, so the 120 seconds of
            // tidyUp() would take 12.
            if (showsFilm(*window().contentItem()))
                QTest::qWait(100);                          // on a busy machine it never rests
            else
                pass(32);
        }
    }

    QString stillOpen() const                               // over the chats; empty: nothing
    {
        QStringList all;
        // An open chat counts as being at the chats, even where it covers the list.
        if (!window().isVisible() || isAskedForPin() || (!find("sidebar") && !find("chatScreen")))
            all << "something in place of the chats";
        if (const int page = engineObject<Navigator>(qmlEngine(&window()))->topIndex(); page >= 0)
            all << QStringLiteral("page %1").arg(page);
        // The window must have a popupLayer that holds an item. A popup may stay its child while
        // closed, hence the question to isOpen; a child without that property counts as closed.
        for (const QQuickItem *popup : window().property("popupLayer").value<QQuickItem *>()->childItems()) {
            if (popup->property("isOpen").toBool())
                all << QStringLiteral("%1 (%2)").arg(popup->objectName(), QLatin1StringView(popup->metaObject()->className()));
        }
        return all.join(", ");
    }
    bool isHome() const { return stillOpen().isEmpty(); }

    const QSet<QString> &visits() const { return m_visits; }    // the files of QML whose items were to be seen
    int steps() const { return m_step; }
    QString lastSteps() const { return m_last.join('\n'); }
    QString logName() const { return QFileInfo(m_log).absoluteFilePath(); }

private:
    static bool isForbidden(const QString &name)            // the walk would be over, or hardly go on
    {
        const auto begins = [&](const char *start) { return name.startsWith(QLatin1StringView(start)); };
        // Compared by beginnings, so that an id or suffix changes nothing. Of the confirm buttons
        // only that of the account's deletion is left out; the others may be pressed.
        return begins("logOut") || begins("testCrash") || begins("slowMotionTool")
            || (begins("confirmButton") && name.endsWith("deleteAccountDialog"));
    }

    // No generator is advanced: a new purpose somewhere leaves all other draws as they were. Seed
    // 2 at step 7 hashes with 2000013, and the large factor keeps neighbouring seeds apart for a
    // million steps. The mask keeps the value within a positive int.
    quint32 random(const char *purpose) const { return qHash(QLatin1StringView(purpose), size_t(m_seed) * 1'000'003 + m_step) & 0x7fffffff; }
    bool chance(const char *purpose, int oneIn) const { return random(purpose) % oneIn == 0; }

    void pressSomething()
    {
        const QList<Control> controls = controlsOf(window());
        const Control *best = nullptr;
        double shortest = 0;
        for (const Control &control : controls) {
            if (isForbidden(control.name))
                continue;
            // Lies strictly between 0 and 1, so the logarithm below is finite and never zero. It
            // depends on the control's own name, not on its place in the list.
            const double share = (qHash(control.name, size_t(m_seed) * 7919 + m_step) % 1'000'003 + 1) / 1'000'004.0;
            // The shortest wait wins, which makes the chance of a control proportional to 1 / (1 +
            // presses)². With a share of 0.5 an untried kind waits 0.69 and one pressed twice
            // 6.24; between two such controls the untried one is taken nine times out of ten.
            const double wait = -std::log(share) * std::pow(1 + m_presses.value(control.kind()), 2);
            if (!best || wait < shortest) {
                // Points into controls, which therefore has to live, unchanged, until the end of
                // the method.
                best = &control;
                shortest = wait;
            }
        }
        // Nothing can be pressed, or only what is forbidden.
        if (!best)
            return press(Qt::Key_Escape);
        ++m_presses[best->kind()];
        const bool hasMenu = best->name.startsWith("bubble") || best->name.startsWith("chat");
        // One deed of three on these is a right click. Of the rest one in twelve is held down, and
        // a microphone button about every second time, since it does its work while held.
        if (hasMenu && chance("right", 3)) {
            note("right " + best->name);
            m_kolta.driver.clickAt(best->place, Qt::RightButton);
        } else if (chance("hold", 12) || (best->name.startsWith("microphoneButton") && chance("speak", 2))) {
            note("hold " + best->name);
            hold(best->place.toPoint());
        } else {
            note("click " + best->name);
            m_kolta.driver.clickAt(best->place);
        }
    }
    void hold(QPoint place)
    {
        QTest::mouseMove(&window(), place);
        QTest::mousePress(&window(), Qt::LeftButton, {}, place);
        // Held for 700 to 3699 ms of the program's time.
        live(700 + random("held") % 3000);
        // Moves place as well, so that the button is let go where the pointer slid to, 120 to the
        // left and 20 up.
        if (chance("slide", 3))
            QTest::mouseMove(&window(), place += QPoint(-120, -20));
        live(100);
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, place);
    }
    void pressWayOut()
    {
        // Only the beginning of a name counts, in its exact case. Names that begin with
        // closeButton are kept out by the lookahead.
        static const QRegularExpression way("^(close(?!Button)|back|chatBack|lockedBack|cancel|keep|leave(StoryE|E|File)|"
                                            "drop(Recording|Selection)|end(Call|Selection)|declineCall)");
        // If the recording can't be stopped by its shutter, the usual ways out are tried after
        // all.
        if (find("storyRecordingTime") && pressOne("storyShutter"))
            return;                                         // until then the camera can't be left
        const QList<Control> controls = controlsOf(window());
        for (auto control = controls.rbegin(); control != controls.rend(); ++control) {     // what lies on top first
            if (!control->name.contains(way))
                continue;
            note("click " + control->name);
            return m_kolta.driver.clickAt(control->place);
        }
        // No way out is listed. The click lands near the bottom right corner, at 1088, 708 in a
        // window of 1100 x 720, where a popup that closes on a click outside would feel it.
        note("click beside");
        m_kolta.driver.clickAt({window().width() - 12.0, window().height() - 12.0});
    }

    void press(Qt::Key key)
    {
        note("press " + QKeySequence(key).toString());
        m_kolta.driver.press(key);
    }
    void type(const QString &text)
    {
        // The note is cut to 40 characters; the whole text is typed.
        note("type " + text.left(40));
        m_kolta.driver.type(text);
    }
    bool isWriting() const
    {
        const QQuickItem *field = window().activeFocusItem();
        // Asked by class name, because these Qt classes have no public header. Types derived from
        // them count too.
        return field && (field->inherits("QQuickTextInput") || field->inherits("QQuickTextEdit"));
    }
    void write()
    {
        // Needs an item with the focus, so isWriting() has to be asked right before, as step()
        // does.
        const QString field = nameOf(*window().activeFocusItem());
        const auto is = [&](const char *part) { return field.contains(QLatin1StringView(part), Qt::CaseInsensitive); };
        // After this the text replaces what was there; otherwise it is added to it.
        if (chance("clear", 2))
            m_kolta.driver.press(Qt::Key_A, Qt::ControlModifier);
        const QStringList words{"Анна", "bo", "👍", "clara", "а", "https://example.org/recipes/apple-pie", "2"};
        const auto one = random("text");
        // A field known by its name gets an answer that fits, so that forms can be passed. Any
        // other gets one of the seven words two times out of three, else small talk: a draw of 10
        // gives "clara", a draw of 9 gives smallTalk(9).
        type(is("login") || is("email") ? "boris@example.org" : is("password") ? "password" : is("code") ? m_service.lastCode()
             : is("phone") ? "9001234567" : one % 3 ? words[one % words.size()] : standin::smallTalk(int(one % 500)));
        if (chance("enter", 2))
            press(Qt::Key_Return);
    }

    void scroll()
    {
        const QPointF place(random("x") % window().width(), random("y") % window().height());
        // From -20 to 19. The cast comes before the subtraction, which would wrap around in
        // unsigned numbers.
        const int notches = int(random("far") % 40) - 20;
        note(QStringLiteral("wheel %1 at %2, %3").arg(notches).arg(place.x()).arg(place.y()));
        m_kolta.driver.turnWheel(place, notches);
    }
    void resize(QSize size)
    {
        note(QStringLiteral("size %1 x %2").arg(size.width()).arg(size.height()));
        // A maximised window has to be a normal one again before a size of its own can hold.
        window().showNormal();
        window().resize(size);
    }
    void comeBack()
    {
        note("come back");
        // Up to 30 seconds pass with the window still away, so that things happen while nobody
        // sees it.
        live(int(random("away") % 30'000));
        m_kolta.program.showWindow();
        window().showNormal();
        window().requestActivate();
    }
    void dropFiles()
    {
        QQuickItem *chat = m_kolta.driver.find("chatScreen");
        if (!chat || !chat->property("isWritable").toBool() || !isHome())
            return;
        // The folder must hold at least one file, as the remainder is taken by their number. The
        // list is sorted by name, so one seed drops the same file each time.
        const QStringList files = QDir(m_kolta.machine.home.filePath("pictures")).entryList(QDir::Files);
        const QString file = files[random("file") % files.size()];
        note("drop " + file);
        DraggedFiles(window(), *chat, {m_kolta.machine.home.filePath("pictures/" + file)}).drop();
    }
    void tapNotification()
    {
        const auto &told = m_kolta.machine.notifier.onScreen;
        if (told.isEmpty())
            return;
        note("tap a notification");
        m_kolta.machine.notifier.click(told.last().id);
    }

    static bool showsFilm(const QQuickItem &item)
    {
        const auto shows = [](const QQuickItem *child) { return showsFilm(*child); };
        // An invisible item ends the search, for nothing inside it is shown either.
        return item.isVisible() && (qobject_cast<const VideoSurface *>(&item) || std::ranges::any_of(item.childItems(), shows));
    }
    QQuickWindow &window() const { return m_kolta.program.window(); }
    QQuickItem *find(const char *name) const { return m_kolta.driver.find(QLatin1StringView(name)); }
    bool isAskedForPin() const { return find("pinTitle") || find("pinDots"); }
    bool isCalling() const { return find("callScreen") || find("incomingCallScreen"); }

    void note(const QString &deed)
    {
        const QString line = QStringLiteral("%1 %2").arg(m_step).arg(deed);
        m_log.write(line.toUtf8() + '\n');
        m_last << line;
        // One line is added at a time, so removing one is enough to stay at 40.
        if (m_last.size() > 40)
            m_last.removeFirst();
    }

    // Both are only referred to and have to outlive the walker.
    ProgramWindow &m_kolta;
    ServiceProcess &m_service;
    const quint32 m_seed;
    int m_step = 0;
    QHash<QString, int> m_presses;                          // by kind
    QSet<QString> m_visits;
    QStringList m_last;
    QFile m_log;
};
