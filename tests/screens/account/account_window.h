#pragma once

#include "kit/signed_out_client.h"
#include "kit/window/stage.h"
#include "platform/opener.h"
#include "providers/account/security_provider.h"
#include "screens/root/web_pages.h"
#include "service/service.h"

extern void qml_register_types_Kolta_Screens();
[[gnu::used]] static void (*const screens)() = qml_register_types_Kolta_Screens;     // or the linker drops the module

// A screen of the account's domain in a window, with a service and an empty installation behind it.
struct AccountWindow
{
    explicit AccountWindow(const QString &screen, QSize size = {900, 640})
        : stage(QStringLiteral("Loader { anchors.fill: parent; focus: true; source: \"qrc:/qt/qml/Kolta/Screens/%1.qml\" }")
                    .arg(screen),
                size, [this](QQmlEngine &engine) {
                    setEngineObject(engine, client.auth);
                    setEngineObject(engine, security);
                    setEngineObject(engine, webPages);
                })
    {
        stage.look.localeProvider.setLocale("en");
    }

    void settle()                                       // until the pages have come to rest
    {
        Navigator &navigator = stage.look.navigator;
        QVERIFY(waitUntil([&] {
            return navigator.pages()->rowCount() == navigator.topIndex() + 1 && navigator.coveringIndex() == navigator.topIndex();
        }));
    }
    QString text(const QString &objectName) { return stage.driver.item(objectName).property("text").toString(); }
    void reach(QQuickItem &item)
    {
        item.forceActiveFocus();
        stage.window->grabWindow();                     // by then everything is in its place
    }
    void click(const QString &name)                     // also what has to be scrolled to
    {
        reach(stage.driver.item(name));
        stage.driver.click(name);
    }
    void fill(const QString &field, const QString &text)
    {
        if (auto *input = stage.driver.item(field).property("input").value<QQuickItem *>())
            reach(*input);
        stage.driver.click(field);
        stage.driver.press(Qt::Key_A, Qt::ControlModifier);
        stage.driver.type(text);
    }

    standin::Service service;
    SignedOutClient client{service.start()};
    ScriptedBiometrics biometrics;
    SecurityProvider security{client.secrets, client.accounts, client.preferences, biometrics};
    ScriptedOpener opener;
    WebPages webPages{opener};
    Stage stage;
};
