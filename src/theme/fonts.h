#pragma once

// Makes the built-in typefaces known and the text face the program's own. Needs the application object.
void loadFonts();
