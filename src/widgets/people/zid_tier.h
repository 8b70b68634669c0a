#pragma once

#include <QColor>
#include <QString>

// How rare the digits of a public number are. It only changes the number's colour.
enum class ZidTier { gold, silver, regular };

ZidTier getZidTier(const QString &zid);
QColor zidTierColor(ZidTier tier, const QColor &regular);
