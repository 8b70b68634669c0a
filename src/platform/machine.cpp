#include "machine.h"

#include "camera/desktop_camera.h"
#include "desktop_address_book.h"
#include "desktop_appearance.h"
#include "desktop_notifier.h"
#include "desktop_tray.h"
#include "keyring_secure_store.h"
#include "microphone/desktop_audio_input.h"
#include "photos/folder_photo_library.h"
#include "player/film_player.h"
#include "position/desktop_position_source.h"
#include "room/desktop_rooms.h"
#include "sound_server.h"
#include "system_connectivity.h"

#include <QStandardPaths>

namespace {

std::unique_ptr<SecureStore> secretsOf(const Folders &folders)
{
    if (qEnvironmentVariable("KOLTA_KEYRING") == "none")
        return std::make_unique<MemorySecureStore>();
    return std::make_unique<KeyringSecureStore>(folders.keyringName());
}

std::unique_ptr<PhotoLibrary> photosOf(const Folders &folders)
{
    const QStringList places{QStandardPaths::writableLocation(QStandardPaths::PicturesLocation),
                             QStandardPaths::writableLocation(QStandardPaths::MoviesLocation)};
    return std::make_unique<FolderPhotoLibrary>(places, folders.temporary);
}

} // namespace

Machine Machine::ofDesktop(const Folders &folders)
{
    qputenv("QT_MEDIA_BACKEND", "ffmpeg");                  // the other one needs plug-ins that few have
    waitForNoSoundServer();
    auto microphone = std::make_unique<DesktopAudioInput>();
    AudioInput &sound = *microphone;
    return {
        .folders = folders,
        .secrets = secretsOf(folders),
        .appearance = std::make_unique<DesktopAppearance>(),
        .notifier = std::make_unique<DesktopNotifier>(),
        .push = std::make_unique<PushPort>(),
        .badge = std::make_unique<DesktopBadge>(),
        .tray = std::make_unique<DesktopTray>(),
        .opener = std::make_unique<DesktopOpener>(),
        .dialogs = std::make_unique<DesktopFileDialogs>(),
        .share = std::make_unique<FileManagerShare>(),
        .clipboard = std::make_unique<DesktopClipboard>(),
        .sounds = std::make_unique<DesktopSounds>(),
        .players = std::make_unique<FilmPlayers>(),
        .microphone = std::move(microphone),
        .cameras = std::make_unique<DesktopCameras>(folders.temporary, sound),
        .rooms = std::make_unique<DesktopRooms>(),
        .photos = photosOf(folders),
        .positions = std::make_unique<DesktopPositionSource>(),
        .addressBook = std::make_unique<DesktopAddressBook>(),
        .connectivity = std::make_unique<SystemConnectivity>(),
        .biometrics = std::make_unique<Biometrics>(),
        .installer = std::make_unique<DesktopInstaller>(),
        .crashReporter = std::make_unique<CrashReporter>(),
    };
}
