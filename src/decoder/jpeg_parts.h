#pragma once

class QIODevice;

// How a JPEG is stored
struct JpegParts
{
    bool areRows = false;                           // one after the other, as cameras write them: it can be read smaller than it is
    bool areTooMany = false;                        // each takes its time, however little it holds, and no photo needs so many
};
JpegParts partsOf(QIODevice &jpeg);
