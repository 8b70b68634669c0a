#pragma once

#include "utils/turns.h"

#include <QCoroTask>

class QQmlEngine;

// A new picture for a group, cut round. Both answer its path; null when the user gives up, when the picture can't be read,
// or when `life` has ended meanwhile.
namespace group_picture {

QCoro::Task<QString> choose(QQmlEngine *engine, Turn life);
QCoro::Task<QString> paste(QQmlEngine *engine, Turn life);

} // namespace group_picture
