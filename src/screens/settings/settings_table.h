#pragma once

#include "setting.h"

#include <QList>

class QQmlEngine;

// Every setting, card by card. The table has the same rows each time: one that doesn't apply isn't shown.
QList<QList<Setting>> settingsTable(QQmlEngine &engine);
