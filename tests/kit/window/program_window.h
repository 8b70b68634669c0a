#pragma once

#include "kit/scripted_machine.h"
#include "kit/strict_service.h"
#include "own_qml.h"
#include "screens/root/program.h"
#include "window_driver.h"

// The whole program in a window, on a machine of the test's own, used like a person would.
//
//   standin::Service service;
//   ProgramWindow kolta(service.start());
//   kolta.driver.click("signInButton");
class ProgramWindow
{
public:
    // The whole process talks to the service at `origin` from now on.
    explicit ProgramWindow(const QString &origin = {}, ScriptedMachine scripted = {});
    ~ProgramWindow();

    // The program ends; the machine with what is kept on it stays.
    static ScriptedMachine close(std::unique_ptr<ProgramWindow> window);

    ScriptedMachine machine;
    std::unique_ptr<OwnQml> qml;
    Program program;
    WindowDriver driver;
};
