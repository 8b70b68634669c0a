#include "typed_key.h"

#include "platform/qt/platform_plugin.h"

#include <QQuickItem>
#include <QQuickWindow>

bool typed_key::writes(const QKeyEvent &key)
{
    static constexpr QKeySequence::StandardKey edits[] = {
        QKeySequence::Paste, QKeySequence::SelectAll, QKeySequence::Undo, QKeySequence::Redo, QKeySequence::Delete,
        QKeySequence::DeleteStartOfWord, QKeySequence::DeleteEndOfWord, QKeySequence::DeleteEndOfLine};
    if (std::any_of(std::begin(edits), std::end(edits), [&key](auto edit) { return key.matches(edit); }))
        return true;
    const int code = key.key();
    if (code == Qt::Key_V && key.modifiers() == Qt::MetaModifier)       // pastes, too
        return true;
    if (code == Qt::Key_Backspace || code == Qt::Key_Multi_key || (code >= Qt::Key_Dead_Grave && code <= Qt::Key_Dead_Longsolidusoverlay))
        return true;
    const QList<uint> characters = key.text().toUcs4();
    return !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier))
        && !characters.isEmpty() && QChar::isPrint(characters.first());
}

void typed_key::type(const QKeyEvent &key, QQuickWindow &window)
{
    const std::unique_ptr<QKeyEvent> again(key.clone());
    if (platform_plugin::composes(*again))
        return;
    QQuickItem *text = window.activeFocusItem();
    if (text && text->flags().testFlag(QQuickItem::ItemAcceptsInputMethod))
        QCoreApplication::sendEvent(text, again.get());
}
