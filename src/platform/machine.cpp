#include "machine.h"

#include "desktop_address_book.h"
#include "desktop_appearance.h"
#include "desktop_notifier.h"
#include "desktop_tray.h"
#include "keyring_secure_store.h"
#include "microphone/desktop_audio_input.h"
#include "player/mpv_player.h"
#include "system_connectivity.h"

namespace {

std::unique_ptr<SecureStore> secretsOf(const Folders &folders)
{
    if (qEnvironmentVariable("KOLTA_KEYRING") == "none")
        return std::make_unique<MemorySecureStore>();
    return std::make_unique<KeyringSecureStore>(folders.keyringName());
}

} // namespace

Machine Machine::ofDesktop(const Folders &folders)
{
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
        .players = std::make_unique<MpvPlayers>(),
        .microphone = std::make_unique<DesktopAudioInput>(),
        .addressBook = std::make_unique<DesktopAddressBook>(),
        .connectivity = std::make_unique<SystemConnectivity>(),
        .biometrics = std::make_unique<Biometrics>(),
        .installer = std::make_unique<DesktopInstaller>(),
        .crashReporter = std::make_unique<CrashReporter>(),
    };
}
