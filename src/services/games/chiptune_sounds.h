#pragma once

#include <QList>
#include <QString>

// The word game's sounds, computed: square waves and a rustle of paper, as the bytes of WAV files.
namespace chiptune {

struct Note
{
    double frequency = 0;                       // Hz
    int duration = 0;                           // ms
};
using Notes = QList<Note>;

Notes wordJingle(int count, bool bonus);        // it rises by one note for each tile
Notes sadJingle();
QString keyOf(const Notes &notes);              // "392-120_330-120_262-260"

QByteArray render(const Notes &notes);
QByteArray renderRustle();

} // namespace chiptune
