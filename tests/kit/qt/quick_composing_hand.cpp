#include "kit/window/composing_hand.h"

#include <QGuiApplication>
#include <QInputMethodEvent>

#include <private/qinputmethod_p.h>
#include <qpa/qplatforminputcontext.h>

class ComposingHand::Method : public QPlatformInputContext
{
public:
    Method() { QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = this; }
    ~Method() override { QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = nullptr; }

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

ComposingHand::ComposingHand() : m_method(std::make_unique<Method>()) {}
ComposingHand::~ComposingHand() = default;

void ComposingHand::compose(const QString &word)
{
    m_method->compose(word);
}
