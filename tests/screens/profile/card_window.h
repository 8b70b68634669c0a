/*
 * Makes Anna and Boris contacts with a greeting in their chat, opens his card from the title of
 * that chat, and helps tests to reach, click and picture its parts. begin() has to run before
 * openCard(), which needs m_chat.
 */
#pragma once

#include "screens/home/annas_window.h"
#include "service/samples/picture.h"

// Anna's window with Boris's card, opened from their chat.
class CardWindow : public AnnasWindow
{
protected:
    void begin()
    {
        AnnasWindow::begin();
        m_service->makeContacts(m_anna, m_boris);
        m_chat = m_service->personalChat(m_anna, m_boris);
        m_service->write(m_boris, m_chat, QStringLiteral("Привет"));
    }
    // The chat is opened only while there is no window yet; a later call just opens the card
    // again, and its look is not used.
    void openCard(const WindowLook &look = {{900, 800}})
    {
        if (!m_home)
            open(m_chat, look);
        driver().click("chatTitleButton");
        driver().item("personCard");
    }
    void scrollTo(const QString &objectName)                // within the card
    {
        QQuickItem &wanted = driver().item(objectName), &view = driver().item("personCardView");
        pass(300);
        // Place in the view plus the distance already scrolled gives the place in the content:
        // seen at 500 with 200 scrolled is 700, and 640 is asked for, which leaves 60 above the
        // item.
        const qreal top = wanted.mapToItem(&view, {0, 0}).y() + view.property("contentY").toReal();
        QMetaObject::invokeMethod(&view, "scrollTo", Q_ARG(QVariant, top - 60));
    }
    void clickInCard(const QString &objectName)
    {
        scrollTo(objectName);
        driver().click(objectName);
    }
    bool goes(const QString &objectName) { return waitUntil([&] { return !driver().find(objectName); }); }
    QString textOf(const QString &objectName, const char *property = "text") { return driver().item(objectName).property(property).toString(); }
    void keep(const QString &name)
    {
        pass(500);
        driver().picture(name + u'-' + QLatin1StringView(QTest::currentDataTag()));
    }
    standin::Id sendPicture(standin::Id author, int number, const QString &name = QStringLiteral("photo.png"))
    {
        return m_service->sendFile(author, m_chat, name, standin::picture(number, 160, 120));
    }

    standin::Id m_chat = 0;
};
