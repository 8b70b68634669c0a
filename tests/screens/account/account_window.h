#pragma once

#include "kit/test_providers.h"
#include "kit/window/stage.h"
#include "providers/account/auth_provider.h"
#include "providers/account/security_provider.h"
#include "screens/root/screen_objects.h"

// A screen of the account's domain in a window, with a service and an empty installation behind it.
struct AccountWindow
{
    explicit AccountWindow(const QString &screen, QSize size = {900, 640})
        : stage(QStringLiteral("Loader { anchors.fill: parent; focus: true; source: \"qrc:/qt/qml/Kolta/Screens/%1.qml\" }")
                    .arg(screen),
                size, [this](QQmlEngine &engine) {
                    resultOf(account.engine->start());
                    screens.serve(engine);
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
    TestAccount account{(service.start(), service)};
    ScriptedBiometrics &biometrics = account.machine.addBiometrics();
    TestProviders providers{account};
    AuthProvider &auth = providers.all.auth;
    SecurityProvider &security = providers.all.security;
    ScreenObjects screens{providers.all, account.machine.opener};
    Stage stage;
};
