#pragma once

#include <QColor>

// The colours of a squared school notebook, and of the pens that write in it.
struct NotebookPalette
{
    QColor paper;
    QColor gridLine;
    QColor ink;

    static NotebookPalette of(bool isDark)
    {
        if (isDark)
            return {QColor(0xFF1E2027), QColor::fromRgba(0x2E6C8CD5), QColor(0xFF8FA7DC)};
        return {QColor(0xFFFBF9F1), QColor::fromRgba(0x4A7FA8DC), QColor(0xFF3B5BA5)};
    }

    // By a player's place in the order of joining. Who has none gets the first.
    static QColor pen(int playerIndex)
    {
        constexpr QRgb pens[] = {0xFF6C63C7, 0xFF1D9E75, 0xFFD85A30, 0xFFD4537E};
        return pens[std::max(playerIndex, 0) % 4];
    }

    static QColor selection() { return QColor(0xFFD64545); }
};
