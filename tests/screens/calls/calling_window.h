#pragma once

#include "kit/window/program_window.h"
#include "platform/room/desktop_rooms.h"
#include "providers/calls/call_provider.h"
#include "providers/calls/calls.h"

// The whole program with the real media core; its camera shows moving stripes in the size of a call.
struct CallingWindow : ProgramWindow
{
    CallingWindow(const QString &origin, ScriptedMachine scripted, const CameraInfo &camera)
        : ProgramWindow(origin, withRealRooms(std::move(scripted)))
    {
        machine.cameras.cameras = {camera};
        machine.cameras.size = 4 * MediaRoom::pictureSize;  // its live picture is a quarter of that
    }

    CallProvider &call() { return engineObject<SessionProviders>(qmlEngine(&program.window()))->calls.current; }

private:
    static ScriptedMachine withRealRooms(ScriptedMachine scripted)
    {
        scripted.machine.rooms = std::make_unique<DesktopRooms>();
        return scripted;
    }
};
