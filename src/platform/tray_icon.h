#pragma once

#include <QString>
#include <QStringList>

#include <functional>

enum class TrayPicture { plain, unread };

// The program's icon in the desktop's tray.
class TrayIcon
{
public:
    virtual ~TrayIcon() = default;

    std::function<void()> onPress;                             // the left button
    std::function<void(const QString &label)> onMenuItem;

    virtual void show() = 0;
    virtual void hide() = 0;
    virtual void setPicture(TrayPicture picture) = 0;
    virtual void setToolTip(const QString &text) = 0;
    virtual void setMenu(const QStringList &labels) = 0;       // an empty label is a separator
};

// For tests: a tray that shows what it was told.
class ScriptedTray : public TrayIcon
{
public:
    bool isShown = false;
    TrayPicture picture = TrayPicture::plain;
    QString toolTip;
    QStringList menu;

    void show() override { isShown = true; }
    void hide() override { isShown = false; }
    void setPicture(TrayPicture newPicture) override { picture = newPicture; }
    void setToolTip(const QString &text) override { toolTip = text; }
    void setMenu(const QStringList &labels) override { menu = labels; }
};
