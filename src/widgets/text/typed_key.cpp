#include "typed_key.h"

#include <QQuickItem>
#include <QQuickWindow>

#include <private/qguiapplication_p.h>
#include <qpa/qplatforminputcontext.h>
#include <qpa/qplatformintegration.h>

bool typed_key::writes(const QKeyEvent &key)
{
    const int code = key.key();
    if (code == Qt::Key_Multi_key || (code >= Qt::Key_Dead_Grave && code <= Qt::Key_Dead_Longsolidusoverlay))
        return true;
    const QList<uint> characters = key.text().toUcs4();
    return !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier))
        && !characters.isEmpty() && QChar::isPrint(characters.first());
}

void typed_key::type(const QKeyEvent &key, QQuickWindow &window)
{
    const std::unique_ptr<QKeyEvent> again(key.clone());
    QPlatformInputContext *inputMethod = QGuiApplicationPrivate::platformIntegration()->inputContext();
    if (inputMethod && inputMethod->filterEvent(again.get()))
        return;                                     // it composes something, and hands that over itself
    if (QQuickItem *text = window.activeFocusItem())
        QCoreApplication::sendEvent(text, again.get());
}
