#pragma once

#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/home/annas_window.h"

using namespace Qt::StringLiterals;

// Anna's window with a group in which she and Boris have written.
class GroupStage : protected AnnasWindow
{
protected:
    void begin()
    {
        AnnasWindow::begin();
        m_group = m_service->group(u"Походы"_s, m_boris, {m_anna});
        m_messages.clear();
    }

    standin::Id m_group = 0;
    QList<standin::Id> m_messages;

    ChatScreenItem &screen() { return static_cast<ChatScreenItem &>(driver().item(u"chatScreen"_s)); }
    SelectedMessages &selected() { return *screen().messages()->selected(); }
    static QString bubble(standin::Id message) { return u"bubble%1"_s.arg(message); }
    bool isShown(standin::Id message) { return screen().list()->displayed().indexOf(message) >= 0; }
    void write(int count)
    {
        for (int i = 0; i < count; ++i)
            m_messages += m_service->write(i % 3 ? m_boris : m_anna, m_group, u"Сообщение %1"_s.arg(m_messages.size()));
    }
    void open(const WindowLook &look = {})
    {
        AnnasWindow::open(m_group, look);
        driver().item(bubble(m_messages.last()));
    }
    void choose(standin::Id message, const QString &item)
    {
        driver().click(bubble(message), Qt::RightButton);
        driver().click(item);
    }
    void select(const QList<standin::Id> &messages)
    {
        choose(messages.first(), u"selectItem"_s);
        QTRY_VERIFY(selected().isActive());
        pass(300);                                          // the bubbles make room for the marks
        for (const standin::Id message : messages.mid(1))
            driver().click(bubble(message));
        QVERIFY(selected().count() >= messages.size());        // albums count as a whole
    }
    void removeSelected(bool forEveryone)
    {
        driver().click(u"deleteSelectedButton"_s);
        driver().click(forEveryone ? u"deleteForEveryoneButton"_s : u"deleteForMeButton"_s);
    }
};
