#pragma once

#include <QString>
#include <QStringList>

// A small log that outlives the run: the start of the program and what the network mode does.
class FileLogger
{
public:
    void init(const QString &supportFolder);   // once; until then nothing is logged
    void log(const QString &text);             // reaches the file with every tenth line

private:
    bool rotate() const;
    void flush();

    QString m_path;
    bool m_isEnabled = false;
    QStringList m_buffer;
};
