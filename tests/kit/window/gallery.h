#pragma once

#include <functional>

class QString;
class Stage;

// Keeps what a window shows in several sizes, in both themes and languages, to be looked at.
// `open` is for a menu, which goes when the window changes its size.
void keepEveryLook(Stage &stage, const QString &name, const std::function<void()> &open = {});
