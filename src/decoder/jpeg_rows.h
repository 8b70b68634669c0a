#pragma once

class QIODevice;

// Whether a JPEG holds its rows one after the other, as cameras write them, and can be read smaller than it is. Any other has
// to be unpacked as a whole first.
bool isInRows(QIODevice &jpeg);
