#pragma once

class QIODevice;

constexpr int mostJpegPasses = 500;         // each goes over the whole picture again: thousands take minutes

// How often a JPEG goes over its picture, counted to just beyond the most. One: it holds its rows one after the other, as
// cameras write them, and can be read smaller than it is. In any other the whole picture has to be unpacked first.
int jpegPasses(QIODevice &jpeg);
