#pragma once

#include "address_book.h"
#include "app_badge.h"
#include "biometrics.h"
#include "camera/camera_device.h"
#include "clipboard.h"
#include "connectivity.h"
#include "crash_reporter.h"
#include "file_dialogs.h"
#include "folders.h"
#include "installer.h"
#include "microphone/audio_input.h"
#include "notifier.h"
#include "opener.h"
#include "photos/photo_library.h"
#include "player/media_player.h"
#include "position/position_source.h"
#include "push_port.h"
#include "room/media_rooms.h"
#include "secure_store.h"
#include "share_target.h"
#include "sound_player.h"
#include "system_appearance.h"
#include "tray_icon.h"

// The ports to the machine in one hand: the program gets the desktop's, a test gets scripted ones.
struct Machine
{
    Folders folders;
    std::unique_ptr<SecureStore> secrets;
    std::unique_ptr<SystemAppearance> appearance;
    std::unique_ptr<Notifier> notifier;
    std::unique_ptr<PushPort> push;
    std::unique_ptr<AppBadge> badge;
    std::unique_ptr<TrayIcon> tray;
    std::unique_ptr<Opener> opener;
    std::unique_ptr<FileDialogs> dialogs;
    std::unique_ptr<ShareTarget> share;
    std::unique_ptr<Clipboard> clipboard;
    std::unique_ptr<SoundPlayer> sounds;
    std::unique_ptr<MediaPlayers> players;
    std::unique_ptr<AudioInput> microphone;
    std::unique_ptr<Cameras> cameras;
    std::unique_ptr<MediaRooms> rooms;
    std::unique_ptr<PhotoLibrary> photos;
    std::unique_ptr<PositionSource> positions;
    std::unique_ptr<AddressBook> addressBook;
    std::unique_ptr<Connectivity> connectivity;
    std::unique_ptr<Biometrics> biometrics;
    std::unique_ptr<Installer> installer;
    std::unique_ptr<CrashReporter> crashReporter;

    // Needs the application object and prepared folders. KOLTA_KEYRING=none in the environment keeps secrets for
    // this run only.
    static Machine ofDesktop(const Folders &folders);
};
