#pragma once

#include "platform/camera/scripted_camera.h"
#include "platform/machine.h"
#include "platform/microphone/scripted_audio_input.h"
#include "platform/photos/folder_photo_library.h"
#include "platform/player/film_player.h"
#include "platform/room/scripted_rooms.h"

#include <QTemporaryDir>

// A machine of the test's own, with an empty home. `machine` is what the program gets; the test watches and works the
// ports through the references, as long as the program lives.
struct ScriptedMachine
{
    QTemporaryDir home;
    Machine machine{
        .folders = Folders::below(home.path(), home.path() + "/cache"),
        .secrets = std::make_unique<MemorySecureStore>(),
        .appearance = std::make_unique<ScriptedAppearance>(),
        .notifier = std::make_unique<ScriptedNotifier>(),
        .push = std::make_unique<ScriptedPushPort>(),
        .badge = std::make_unique<ScriptedBadge>(),
        .tray = std::make_unique<ScriptedTray>(),
        .opener = std::make_unique<ScriptedOpener>(),
        .dialogs = std::make_unique<ScriptedFileDialogs>(),
        .share = std::make_unique<ScriptedShare>(),
        .clipboard = std::make_unique<ScriptedClipboard>(),
        .sounds = std::make_unique<ScriptedSounds>(),
        .players = std::make_unique<FilmPlayers>(),
        .microphone = std::make_unique<ScriptedAudioInput>(),
        .cameras = std::make_unique<ScriptedCameras>(),
        .rooms = std::make_unique<ScriptedRooms>(),
        .photos = std::make_unique<FolderPhotoLibrary>(QStringList{home.filePath("pictures"), home.filePath("videos")}, home.path()),
        .positions = std::make_unique<ScriptedPositionSource>(),
        .addressBook = std::make_unique<ScriptedAddressBook>(),
        .connectivity = std::make_unique<ScriptedConnectivity>(),
        .biometrics = std::make_unique<Biometrics>(),
        .installer = std::make_unique<ScriptedInstaller>(),
        .crashReporter = std::make_unique<ScriptedCrashReporter>(),
    };
    MemorySecureStore &secrets = static_cast<MemorySecureStore &>(*machine.secrets);
    ScriptedAppearance &appearance = static_cast<ScriptedAppearance &>(*machine.appearance);
    ScriptedNotifier &notifier = static_cast<ScriptedNotifier &>(*machine.notifier);
    ScriptedPushPort &push = static_cast<ScriptedPushPort &>(*machine.push);
    ScriptedBadge &badge = static_cast<ScriptedBadge &>(*machine.badge);
    ScriptedTray &tray = static_cast<ScriptedTray &>(*machine.tray);
    ScriptedOpener &opener = static_cast<ScriptedOpener &>(*machine.opener);
    ScriptedFileDialogs &dialogs = static_cast<ScriptedFileDialogs &>(*machine.dialogs);
    ScriptedShare &share = static_cast<ScriptedShare &>(*machine.share);
    ScriptedClipboard &clipboard = static_cast<ScriptedClipboard &>(*machine.clipboard);
    ScriptedSounds &sounds = static_cast<ScriptedSounds &>(*machine.sounds);
    ScriptedAudioInput &microphone = static_cast<ScriptedAudioInput &>(*machine.microphone);
    ScriptedCameras &cameras = static_cast<ScriptedCameras &>(*machine.cameras);
    ScriptedRooms &rooms = static_cast<ScriptedRooms &>(*machine.rooms);
    ScriptedPositionSource &positions = static_cast<ScriptedPositionSource &>(*machine.positions);
    ScriptedAddressBook &addressBook = static_cast<ScriptedAddressBook &>(*machine.addressBook);
    ScriptedInstaller &installer = static_cast<ScriptedInstaller &>(*machine.installer);
    ScriptedConnectivity &connectivity = static_cast<ScriptedConnectivity &>(*machine.connectivity);

    ScriptedMachine(QTemporaryDir kept = {}) : home(std::move(kept)) { machine.folders.prepare(); }

    ScriptedBiometrics &addBiometrics()                     // before the program gets the machine
    {
        machine.biometrics = std::make_unique<ScriptedBiometrics>();
        return static_cast<ScriptedBiometrics &>(*machine.biometrics);
    }
};
