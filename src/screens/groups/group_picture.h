#pragma once

#include "utils/turns.h"

#include <QCoroTask>

class QObject;

// A new picture for a group, cut round. Both answer its path; null when the user gives up, when the picture can't be read
// (which is told), or when the view-model's `life` has ended meanwhile.
namespace group_picture {

QCoro::Task<QString> choose(const QObject &viewModel, Turn life);
QCoro::Task<QString> paste(const QObject &viewModel, Turn life);

} // namespace group_picture
