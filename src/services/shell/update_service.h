#pragma once

#include "services/transport/http_client.h"

#include <optional>
#include <stop_token>

class FileDownloads;
class Installer;

// A newer version of the program.
struct UpdateInfo
{
    QString version;
    QString url;                            // of its installer
    QByteArray signature;                   // Ed25519, of the installer's bytes

    bool operator==(const UpdateInfo &) const = default;
};

// Keeps the program up to date: asks the feed, and fetches, checks and starts the installer.
class UpdateService
{
public:
    UpdateService(FileDownloads &downloads, Installer &installer, const QString &temporaryFolder);

    // One that can be installed; throws when the feed can't be asked.
    QCoro::Task<std::optional<UpdateInfo>> checkForUpdate();
    // False when it was stopped, or when anything failed; else the installer runs, and the program is to end.
    QCoro::Task<bool> performUpdate(UpdateInfo update, std::function<void(double)> progress, std::stop_token stop);

    static bool isNewerVersion(const QString &remote, const QString &current);

private:
    QCoro::Task<QString> fetch(UpdateInfo update, QString folder, std::function<void(double)> progress, std::stop_token stop);

    FileDownloads &m_downloads;
    Installer &m_installer;
    const QString m_temporaryFolder;
    HttpClient m_http;
};
