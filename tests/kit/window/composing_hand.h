#pragma once

#include <QGuiApplication>
#include <QInputMethodEvent>
#include <private/qinputmethod_p.h>
#include <qpa/qplatforminputcontext.h>

// An input method in the midst of a word: the text has it once it is committed.
class ComposingHand : public QPlatformInputContext
{
public:
    ComposingHand() { QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = this; }
    ~ComposingHand() override { QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = nullptr; }

    void compose(const QString &word)
    {
        m_word = word;
        QInputMethodEvent event(word, {});
        QCoreApplication::sendEvent(QGuiApplication::focusObject(), &event);
    }
    void commit() override
    {
        if (m_word.isEmpty())
            return;
        QInputMethodEvent event;
        event.setCommitString(std::exchange(m_word, QString()));
        QCoreApplication::sendEvent(QGuiApplication::focusObject(), &event);
    }
    void reset() override { m_word.clear(); }

private:
    QString m_word;
};
