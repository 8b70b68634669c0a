#pragma once

class QKeyEvent;
class QQuickWindow;

// A key that nothing wanted where the keyboard was, for a text that takes it after all.
namespace typed_key {

bool writes(const QKeyEvent &key);                  // a character, the accent before one, or what edits a text

// The text has the keyboard by now. Input methods, which serve texts alone, see the key as if it had been pressed there.
void type(const QKeyEvent &key, QQuickWindow &window);

}
