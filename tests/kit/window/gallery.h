#pragma once

class QString;
class Stage;

// Keeps what a window shows in several sizes, in both themes and languages, to be looked at.
void keepEveryLook(Stage &stage, const QString &name);
