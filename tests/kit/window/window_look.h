#pragma once

#include "widgets/engine/look.h"

#include <QTest>

// How a window is looked at.
struct WindowLook
{
    QSize size{900, 640};
    bool isDark = true;
    bool isRussian = true;

    // The rows of a test that keeps pictures: both themes, both languages, and the smallest window.
    static void addRows(QSize usual = {900, 640}, QSize smallest = {380, 500})
    {
        QTest::addColumn<WindowLook>("look");
        QTest::newRow("dark-ru") << WindowLook{usual, true, true};
        QTest::newRow("light-en") << WindowLook{usual, false, false};
        QTest::newRow("smallest-dark-en") << WindowLook{smallest, true, false};
        QTest::newRow("smallest-light-ru") << WindowLook{smallest, false, true};
    }
    // Two of them, for what takes long.
    static void addTwoRows(QSize dark = {900, 640}, std::optional<QSize> light = {})
    {
        QTest::addColumn<WindowLook>("look");
        QTest::newRow("dark-ru") << WindowLook{dark, true, true};
        QTest::newRow("light-en") << WindowLook{light.value_or(dark), false, false};
    }
    static WindowLook ofRow()
    {
        QFETCH(WindowLook, look);
        return look;
    }
    void wear(Look &look) const
    {
        look.themeProvider.setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        look.localeProvider.setLocale(isRussian ? QStringLiteral("ru") : QStringLiteral("en"));
    }
};
