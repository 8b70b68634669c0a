/*
 * Asks the feed for a newer version and carries the update out. checkForUpdate() offers one only
 * when the key, the signature and the file name pass canBeChecked() and the version is newer.
 * performUpdate() then fetches the installer into a temporary folder, has isSigned() hold the file
 * against the feed's signature, and starts it. That order must stay, as the bytes may run only
 * after the check. Failures in performUpdate() are logged and end as false, while checkForUpdate()
 * lets exceptions through.
 */
#include "update_service.h"

#include "config/api_config.h"
#include "config/app_version.h"
#include "platform/installer.h"
#include "services/media/file_downloads.h"
#include "utils/file_name.h"
#include "utils/json.h"

#include <QFile>
#include <QTemporaryDir>

#include <openssl/evp.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// Qt's decoding skips characters that aren't Base64 instead of failing, so a bad setting shows
// only in the length. The callers therefore compare it with the 32 bytes of an Ed25519 key.
QByteArray updateKey()
{
    return QByteArray::fromBase64(ApiConfig::current().updateKey.toLatin1());
}

QString installerName(const UpdateInfo &update)
{
    // The part after the last slash: from "files/setup.exe" it hands on "setup.exe".
    return safeFileName(update.url.section(u'/', -1), {});
}

// Else nobody could tell whose it is, and it would never be started.
bool canBeChecked(const UpdateInfo &update)
{
    return updateKey().size() == 32 && update.signature.size() == 64 && !installerName(update).isEmpty();
}

// Whether the file is what the holder of the key has signed.
bool isSigned(const QString &path, const QByteArray &signature)
{
    const QByteArray key = updateKey();
    QFile file(path);
    if (key.size() != 32 || signature.size() != 64 || !file.open(QFile::ReadOnly) || file.size() == 0)
        return false;
    // The mapping ends with the file object, which must therefore outlive the verification below.
    const uchar *bytes = file.map(0, file.size());
    if (!bytes)
        return false;
    const auto *keyBytes = reinterpret_cast<const uchar *>(key.constData());
    const std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY *)> publicKey(
        EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, keyBytes, size_t(key.size())), EVP_PKEY_free);
    const std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX *)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    // Ed25519 does its own hashing, so no digest is named and the whole file goes in as one piece.
    // OpenSSL answers 1 for a match and something else for a mismatch or an error, hence the
    // comparison with 1.
    return publicKey && context && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, publicKey.get()) == 1
           && EVP_DigestVerify(context.get(), reinterpret_cast<const uchar *>(signature.constData()), size_t(signature.size()),
                               bytes, size_t(file.size())) == 1;
}

} // namespace

UpdateService::UpdateService(FileDownloads &downloads, Installer &installer, const QString &temporaryFolder)
    : m_downloads(downloads), m_installer(installer), m_temporaryFolder(temporaryFolder)
{
}

QCoro::Task<std::optional<UpdateInfo>> UpdateService::checkForUpdate()
{
    const HttpRequest request{.verb = "GET", .url = QUrl(ApiConfig::current().updateFeedUrl), .limit = 5s};
    const HttpAnswer answer = co_await m_http.send(request);
    // Another status counts as "no update"; only a 200 whose body is no object throws here.
    if (answer.status != 200)
        co_return std::nullopt;
    const std::optional<QJsonObject> feed = answer.object();
    if (!feed)
        throw JsonError(u"the update feed is no object"_s);
    const QJsonObject entry = feed->value(ApiConfig::current().updatePlatform).toObject();
    const UpdateInfo update{json::textAt(entry, "version").trimmed(), json::textAt(entry, "url"),
                            QByteArray::fromBase64(json::textAt(entry, "signature").toLatin1())};
    const bool isUpdate = !update.version.isEmpty() && canBeChecked(update) && isNewerVersion(update.version, AppVersion::current().version);
    co_return isUpdate ? std::optional(update) : std::nullopt;
}

bool UpdateService::isNewerVersion(const QString &remote, const QString &current)
{
    // Parts are compared as numbers, from the left: 1.10.0 is newer than 1.9.3, as 10 > 9. A part
    // that is missing or no whole number counts as 0, so 2.1 equals 2.1.0, and a fourth part is
    // ignored.
    const QStringList there = remote.split(u'.'), here = current.split(u'.');
    for (int i = 0; i < 3; ++i) {
        const int newest = there.value(i).toInt(), own = here.value(i).toInt();
        if (newest != own)
            return newest > own;
    }
    return false;
}

// The installer comes into a folder of its own that nobody else can reach or guess. Once it is started it stays there, and
// the system clears it.
QCoro::Task<bool> UpdateService::performUpdate(UpdateInfo update, std::function<void(double)> progress, std::stop_token stop)
{
    try {
        QTemporaryDir folder(m_temporaryFolder + u"/update-XXXXXX"_s);
        if (!folder.isValid())
            throw std::runtime_error("there is no place for the installer");
        const QString path = co_await fetch(update, folder.path(), progress, stop);
        // Asked once more after the download, so that a stop during it keeps the installer from
        // being started.
        if (stop.stop_requested())
            co_return false;
        if (!isSigned(path, update.signature))
            throw std::runtime_error("the installer isn't signed by the program's makers");
        if (!m_installer.start(path))
            throw std::runtime_error("the installer doesn't start");
        // Up to here every way out deletes the folder with the installer in it; a started
        // installer still needs its file.
        folder.setAutoRemove(false);
        co_return true;
    } catch (const std::exception &error) {
        qWarning("[UpdateService] EXE download error: %s", error.what());
    }
    co_return false;
}

QCoro::Task<QString> UpdateService::fetch(UpdateInfo update, QString folder, std::function<void(double)> progress, std::stop_token stop)
{
    const QString name = installerName(update);
    if (name.isEmpty())
        throw std::runtime_error("the installer has no name");
    FileRequest request{.url = update.url, .path = folder + u'/' + name, .token = FileRequest::Never, .stop = stop};
    // Without a known size there is no share to tell, so the caller hears nothing; 5 of 20 bytes
    // give 0.25.
    request.progress = [progress](qint64 received, qint64 size) {
        if (size > 0)
            progress(double(received) / double(size));
    };
    co_await m_downloads.fetch(request);
    co_return request.path;
}
