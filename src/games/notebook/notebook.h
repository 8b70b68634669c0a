/*
 * Hands the palette's colours to QML without any state of its own; paper and ink depend on the
 * theme, while the pens and the selection are the same in both.
 */
#pragma once

#include "notebook_palette.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

// The notebook's colours for QML: `Notebook.paper(Theme.dark)`.
class Notebook : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    Q_INVOKABLE static QColor paper(bool isDark) { return NotebookPalette::of(isDark).paper; }
    Q_INVOKABLE static QColor ink(bool isDark) { return NotebookPalette::of(isDark).ink; }
    Q_INVOKABLE static QColor pen(int playerIndex) { return NotebookPalette::pen(playerIndex); }
    Q_INVOKABLE static QColor selection() { return NotebookPalette::selection(); }
};
