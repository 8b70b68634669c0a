/*
 * Plays people who use the chat program: a Person owns one program window on a scripted machine,
 * signs in through its login form, then acts by clicks, keys and drops. What a person does goes
 * through driver(), which first brings their window to the front, so that two persons can take
 * turns in one test. What a person sees is read without that step, so looking doesn't move the
 * keyboard. The window is replaced as a whole on restart(), while the machine is handed on.
 */
#pragma once

#include "kit/window/dragged_files.h"
#include "kit/window/program_window.h"
#include "screens/chat/bubble/message_row_item.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "service/service.h"

#include <QPainter>

using namespace Qt::StringLiterals;

// Somebody who talks, at a machine of their own.
class Person
{
public:
    // Nothing is clicked here: the keys go to whatever holds the focus, so their order has to be
    // that of the login form.
    Person(const QString &origin, const QString &email, QPoint place, const QString &theme, const QString &locale,
           bool speaks = false)                             // then there is a microphone, and a button that sends
        : m_origin(origin), m_place(place)
    {
        begin(machineWith(theme, locale, speaks));
        driver().item(u"loginField"_s);
        driver().type(email);
        driver().press(Qt::Key_Return);
        driver().type(u"password"_s);
        driver().press(Qt::Key_Return);
    }

    // On a timeout the test is marked as failed, but qFail doesn't leave the function: the driver
    // is still returned and the caller goes on.
    WindowDriver &driver()                                  // whoever does something has the keyboard
    {
        QWindow &window = m_kolta->program.window();
        if (!window.isActive()) {
            window.requestActivate();
            if (!QTest::qWaitForWindowActive(&window, patienceMs))
                QTest::qFail("the window doesn't come to the front", __FILE__, __LINE__);
        }
        return m_kolta->driver;
    }
    // close() gives back the machine, and the new window starts on it without another login.
    // References taken earlier from driver(), window(), microphone() or dialogs() belong to the
    // old window and have to be fetched anew.
    void restart() { begin(ProgramWindow::close(std::move(m_kolta))); }
    ProgramWindow &window() { return *m_kolta; }
    QImage image() { return m_kolta->program.window().grabWindow(); }
    void open(standin::Id chat) { driver().click(u"chat%1"_s.arg(chat)); }
    // The click may put the cursor inside a draft, so End moves it behind the text on that line
    // before typing.
    void type(const QString &text)
    {
        driver().click(u"composerInput"_s);
        driver().press(Qt::Key_End);
        driver().type(text);
    }
    // Return sends only with send_on_enter, which machineWith() turns off for somebody who speaks.
    void write(const QString &text)
    {
        type(text);
        driver().press(Qt::Key_Return);
    }
    void drop(const QStringList &paths) { DraggedFiles(m_kolta->program.window(), driver().item(u"chatScreen"_s), paths).drop(); }
    void openMenu(standin::Id message)
    {
        driver().click(u"bubble%1"_s.arg(message), Qt::RightButton);
        driver().item(u"messageMenu"_s);
    }
    void choose(standin::Id message, const QString &item)   // from its menu
    {
        waitUntil([this] { return toast().isNull(); });        // it may lie over the menu
        openMenu(message);
        driver().click(item);
        // Only editing and answering are followed by a banner to look for; other items return
        // right after the click.
        if (item == u"editItem"_s || item == u"answerItem"_s)
            driver().item(u"closeBannerButton"_s);          // it begins when the menu has gone
    }

    // Holds the microphone's button that long, and lets go where the pointer has slid to.
    void speak(milliseconds time, QPointF slide = {})
    {
        QWindow &window = m_kolta->program.window();
        // Taken once, before the press, so the slide counts from where the button was at first.
        const QPointF place = driver().placeOf(u"microphoneButton"_s);
        QTest::mousePress(&window, Qt::LeftButton, {}, place.toPoint());
        // Time is rounded up to whole steps: 250 ms makes three, at 0, 100 and 200. The loudness
        // climbs from 0 to 0.48 in seven steps and starts again, so at 800 ms it is 0.08.
        for (milliseconds said{0}; said < time; said += milliseconds(100)) {
            microphone().loudness = said.count() / 100 % 7 * 0.08;      // as words are
            pass(100);
        }
        QTest::mouseMove(&window, (place + slide).toPoint());
        pass(200);
        QTest::mouseRelease(&window, Qt::LeftButton, {}, (place + slide).toPoint());
    }
    ScriptedAudioInput &microphone() { return m_kolta->machine.microphone; }
    ScriptedFileDialogs &dialogs() { return m_kolta->machine.dialogs; }

    // What can be seen
    QString toast() const
    {
        // The engine is this window's own, so one person's toast isn't taken for another's. With
        // none shown the string is null, which choose() waits for.
        const QVariantMap *shown = engineObject<AppToast>(qmlEngine(&m_kolta->program.window()))->toasts()->last();
        return shown ? shown->value("message").toString() : QString();
    }
    QString presence() const
    {
        const QQuickItem *line = m_kolta->driver.find(u"presenceText"_s);
        return line ? line->property("front").value<QObject *>()->property("text").toString() : QString();
    }
    // Compares the whole text with the list's data, not with painted pixels; part of a message
    // doesn't count. False when no chat is open.
    bool sees(const QString &text) const                    // as a message of the open chat
    {
        const ChatScreenItem *screen = this->screen();
        if (!screen)
            return false;
        const MessageList &messages = screen->list()->displayed().messages();
        return std::any_of(messages.begin(), messages.end(), [&](const MessagePtr &message) { return message->text == text; });
    }
    // The named bubble lies somewhere inside its row, so the search climbs to the row that has the
    // look. The pointer is good only while that row lives.
    const MessageLook *bubble(standin::Id message) const    // null while it isn't shown
    {
        QQuickItem *item = m_kolta->driver.find(u"bubble%1"_s.arg(message));
        while (item && !qobject_cast<MessageRowItem *>(item))
            item = item->parentItem();
        return item ? &static_cast<MessageRowItem *>(item)->look() : nullptr;
    }

    // Covers only the rows the view has built at the moment; empty when no chat is open.
    QList<QRectF> places() const                            // of the messages, in the list
    {
        QList<QRectF> places;
        if (const ChatScreenItem *screen = this->screen()) {
            for (const EndlessList::BuiltRow &row : screen->list()->view()->builtRows())
                places.append(row.rect);
        }
        return places;
    }

private:
    ChatScreenItem *screen() const { return qobject_cast<ChatScreenItem *>(m_kolta->driver.find(u"chatScreen"_s)); }
    // The preferences are written into the machine's folder before a window exists, so the program
    // finds them when it starts.
    static ScriptedMachine machineWith(const QString &theme, const QString &locale, bool speaks)
    {
        ScriptedMachine machine;
        Preferences preferences(machine.machine.folders.support + u"/preferences.json"_s);
        preferences.setString(u"app_theme_mode"_s, theme);
        preferences.setString(u"app_locale"_s, locale);
        preferences.setBool(u"send_on_enter"_s, !speaks);
        return machine;
    }

    // Serves both the first start and restart(), so the window comes back at the same place and
    // size.
    void begin(ScriptedMachine machine)
    {
        m_kolta = std::make_unique<ProgramWindow>(m_origin, std::move(machine));
        m_kolta->program.window().setGeometry({m_place, QSize(790, 700)});
    }

    QString m_origin;
    QPoint m_place;
    // Empty only before begin() and during restart(); the methods use it unchecked.
    std::unique_ptr<ProgramWindow> m_kolta;
};

inline void keepSideBySide(Person &left, Person &right, const QString &name)
{
    pass(500);                                              // what moves has arrived
    const QImage one = left.image(), other = right.image();
    // Two images 790 wide and 700 high give one of 1590 by 700, with a strip of 10 between them.
    QImage both(one.width() + other.width() + 10, std::max(one.height(), other.height()), QImage::Format_RGB32);
    // A new QImage holds undefined pixels; the gray shows in the strip and under the shorter
    // image.
    both.fill(Qt::gray);
    QPainter painter(&both);
    painter.drawImage(0, 0, one);
    painter.drawImage(one.width() + 10, 0, other);
    painter.end();
    keepPicture(both, name);
}
