/*
 * Measures what the process uses at one moment, in memory, threads, descriptors, timers, live
 * objects and files on disk, and tells where a later look exceeds an earlier one by more than is
 * allowed. A look is built in one place with its entries in a fixed order, and comparing goes by
 * position, so both looks must come from there. The counts by class travel along, to name the
 * classes behind a growth. It reads /proc and glibc's heap figures, so it needs Linux with glibc.
 */
#pragma once

#include "kit/manual_clock.h"
#include "live_objects.h"
#include "platform/folders.h"
#include "platform/process_memory.h"

#include <QDirIterator>

#include <malloc.h>

// What the program takes of the machine at a moment.
struct Footprint
{
    struct Size
    {
        const char *what;
        qint64 amount;
        qint64 mayGrow;                                     // from one look to a later one, however much time lies between
    };

    QList<Size> sizes;
    QMap<QString, int> objects;                             // by class

    // Call it on the thread whose timers are to be counted, and with a ManualClock as the current
    // clock, since the cast below isn't checked.
    static Footprint now(const Folders &folders)
    {
        // Gives free heap pages back to the system first, or memory that was freed long ago could
        // still count as resident.
        malloc_trim(0);
        const struct mallinfo2 heap = mallinfo2();
        const QMap<QString, int> objects = LiveObjects::byClass();
        qint64 pictures = 0, others = 0;
        for (auto found = objects.begin(); found != objects.end(); ++found)
            (LiveObjects::isPicture(found.key()) ? pictures : others) += *found;
        const auto [kept, keptBytes] = filesIn(folders.support);
        const auto [cached, cachedBytes] = filesIn(folders.cache);
        // These files are counted among the cached ones too, hence the subtraction below; it holds
        // only while the temporary folder lies within the cache folder.
        const auto [passing, passingBytes] = filesIn(folders.temporary);
        // An hour still finds new pages: the toolkit keeps their types, buffers and shaders, and films bring their libraries.
        return {{{"MB resident", residentMemory() >> 20, 200},
                 {"MB allocated", qint64(heap.uordblks + heap.hblkhd) >> 20, 100},
                 {"threads", entries("/proc/self/task"), 24},               // a film that stands open has a dozen
                 {"open files", openFiles(), 32},
                 {"timers", LiveObjects::timers() + static_cast<ManualClock &>(Clock::current()).timers(), 16},
                 {"objects", others, 500},
                 {"pictures", pictures, 1000},
                 {"kept files", kept, 200},
                 {"MB kept", keptBytes >> 20, 100},
                 {"cached files", cached - passing, 5000},
                 {"MB cached", (cachedBytes - passingBytes) >> 20, 300},
                 {"temporary files", passing, 50},
                 {"MB temporary", passingBytes >> 20, 20}},
                objects};
    }

    QString text() const
    {
        QStringList all;
        for (const Size &size : sizes)
            all << QStringLiteral("%1 %2").arg(size.amount).arg(QLatin1StringView(size.what));
        return all.join(QStringLiteral(", "));
    }

    QStringList grownSince(const Footprint &earlier) const  // beyond what is usual
    {
        QStringList grown;
        for (qsizetype i = 0; i < sizes.size(); ++i) {
            const auto &[what, amount, mayGrow] = sizes[i];
            // With 24 more threads allowed, going from 10 to 34 passes and 35 is told; a decrease
            // is negative and passes too.
            if (amount - earlier.sizes[i].amount > mayGrow)
                grown << QStringLiteral("%1: from %2 to %3").arg(QLatin1StringView(what)).arg(earlier.sizes[i].amount).arg(amount);
        }
        return grown;
    }

    static QString gains(const QMap<QString, int> &before, const QMap<QString, int> &after)      // the classes with the most new ones
    {
        QList<std::pair<int, QString>> gains;
        // A class that is missing earlier counts from 0; one that is missing later isn't looked
        // at.
        for (auto found = after.begin(); found != after.end(); ++found)
            gains.append({*found - before.value(found.key()), found.key()});
        // Pairs compare by their gain first, so the largest come to the front.
        std::ranges::sort(gains, std::greater());
        QStringList all;
        for (const auto &[gain, name] : gains.first(std::min<qsizetype>(gains.size(), 25))) {
            if (gain > 0)
                all << QStringLiteral("%1 +%2").arg(name).arg(gain);
        }
        return all.join(QStringLiteral(", "));
    }

private:
    static qint64 entries(const char *folder)
    {
        return QDir(QLatin1StringView(folder)).entryList(QDir::AllEntries | QDir::System | QDir::NoDotAndDotDot).size();
    }
    static qint64 openFiles()                               // without those by which a test looks after its threads
    {
        qint64 count = 0;
        // System is needed for the descriptors of sockets and pipes, whose links point to no file.
        for (QDirIterator files(QStringLiteral("/proc/self/fd"), QDir::AllEntries | QDir::System | QDir::NoDotAndDotDot); files.hasNext();) {
            files.next();
            count += !files.fileInfo().symLinkTarget().contains(QLatin1StringView("/task/"));
        }
        return count;
    }
    static std::pair<qint64, qint64> filesIn(const QString &folder)         // how many, and their bytes
    {
        std::pair<qint64, qint64> sum;
        // A folder that doesn't exist yields nothing, so both sums stay 0.
        for (QDirIterator files(folder, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories); files.hasNext(); ++sum.first) {
            files.next();
            sum.second += files.fileInfo().size();
        }
        return sum;
    }
};
