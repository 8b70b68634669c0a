/*
 * Gives a test class a service with two people and the whole program running against it, with
 * short ways to use the window and read it by object name. begin() has to come before start(),
 * which needs the service's address and Anna's id. Between the two a test can change the service's
 * world for the program to find. end() takes both down.
 */
#pragma once

#include "kit/window/program_window.h"
#include "kit/window/signed_in_machine.h"
#include "kit/window/window_look.h"
#include "providers/account/auth_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"

// For tests of the settings and the own profile: the whole program, in which Anna is signed in.
class SettingsWindow
{
protected:
    void begin()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser("Анна Орлова", "anna@example.org");
        m_boris = m_service->addUser("Борис");
        m_service->with([&](standin::World &world) { world.user(m_anna).phone = "+79001234501"; });
    }
    void end()
    {
        // The program goes first, while the service it talks to still exists.
        m_kolta.reset();
        m_service.reset();
    }

    // Passes a look even when none is given, so size, theme and language are set here. The
    // overload below, called with just a machine, leaves them as that machine has them.
    void start(const WindowLook &look = {}) { start(signedInMachine(*m_service, {m_anna}), look); }
    void start(ScriptedMachine machine, const std::optional<WindowLook> &look = {})
    {
        m_kolta = std::make_unique<ProgramWindow>(m_service->origin(), std::move(machine));
        driver().item("settingsButton");
        // The window is there before the chats are. Waiting for Anna's own chat means that tests
        // can use the list straight away.
        waitUntil([&] { return all().chat.list().selfChat() != nullptr; });
        if (!look)
            return;
        m_kolta->program.window().resize(look->size);
        shown<ThemeProvider>().setMode(look->isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        shown<LocaleProvider>().setLocale(look->isRussian ? "ru" : "en");
        waitUntil([&] { return m_kolta->program.window().contentItem()->size() == look->size; });
    }
    // No look is passed, as it would overwrite the stored theme and language that a restart is
    // meant to bring back.
    void restart() { start(ProgramWindow::close(std::move(m_kolta))); }     // on the same machine

    WindowDriver &driver() { return m_kolta->driver; }
    template<typename T>
    T &shown() { return *engineObject<T>(qmlEngine(&m_kolta->program.window())); }
    SessionProviders &all() { return shown<SessionProviders>(); }
    User me() { return all().auth.user().value(); }
    standin::User annaAtService() { return m_service->with([&](standin::World &world) { return world.user(m_anna); }); }

    QString textOf(const QString &name, const char *property = "text") { return driver().item(name).property(property).toString(); }
    bool isOn(const QString &name) { return driver().item(name).property("checked").toBool(); }
    QString toast()
    {
        const QVariantMap *last = shown<AppToast>().toasts()->last();
        return last ? last->value("message").toString() : QString();
    }
    // Waits and answers in one: true as soon as the item is gone, false when the wait runs out.
    bool isGone(const QString &name) { return waitUntil([&] { return !driver().find(name); }); }
    void keep(const QString &name)
    {
        pass(600);
        // The tag of the data row gives each look a picture of its own.
        driver().picture(name + '-' + QTest::currentDataTag());
    }

    // Goes there by Tab, which also brings it into view.
    void tabTo(const QString &name)
    {
        const QQuickItem &target = driver().item(name);
        settle();
        // The limit ends the loop when the focus goes round without ever reaching the item.
        for (int steps = 0; steps < 80 && !target.hasActiveFocus(); ++steps)
            driver().press(Qt::Key_Tab);
        QVERIFY2(target.hasActiveFocus(), qUtf8Printable(name));
    }
    void enter(const QString &name)                         // by the keyboard alone
    {
        tabTo(name);
        driver().press(Qt::Key_Return);
    }
    void click(const QString &name)
    {
        shown<AppToast>().dismiss();                        // it may lie over it
        isGone("toastText");
        tabTo(name);
        driver().click(name);
    }
    void openSetting(const QString &name)
    {
        driver().click("settingsButton");
        click(name + "Setting");
    }
    void fill(const QString &field, const QString &text)
    {
        // Clears the field first, as typing would add to what an earlier try left there.
        driver().click(field);
        driver().press(Qt::Key_A, Qt::ControlModifier);
        driver().press(Qt::Key_Delete);
        driver().type(text);
    }
    standin::Rule &refuse(const QString &method, const QString &path, int status = 500)
    {
        return m_service->on(method, path).answer(status, QJsonObject{{"message", "Не сейчас"}});
    }
    // Returns once the program's request has arrived and is being held, so that what the test does
    // next surely happens before the answer.
    bool holds(const standin::Rule &rule, int requests = 1) { return waitUntil([&] { return rule.waiting() == requests; }); }

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0, m_boris = 0;
    // Declared after the service and so destroyed before it, even if end() was not reached.
    std::unique_ptr<ProgramWindow> m_kolta;
};
