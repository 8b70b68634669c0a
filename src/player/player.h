#pragma once

#include "apart/film_messages.h"
#include "canvas.h"
#include "source.h"

#include <mpv/client.h>

#include <chrono>
#include <memory>
#include <optional>
#include <string>

// Plays one film or sound, as the program tells it.
class Player
{
public:
    Player(film::Start::Kind kind, bool hasSound);

    void openSound();                               // first: no connection can be made later
    std::string soundOutput() const;
    void serve();                                   // until the program has enough of it

private:
    void wake() const;
    void set(const char *name, const std::string &value) const;
    void command(std::initializer_list<const char *> words) const;
    void ask(const char *name, mpv_format format) const { mpv_get_property_async(m_engine, 0, name, format); }

    void take(const film::Command &command, int handle);
    void open(int handle);
    void seek(double position);
    void setPaused(bool isPaused);

    void takeEvents();
    void take(const mpv_event_property &property);
    void turnUpright() const;
    void takeSize(const mpv_node &picture);
    void takeCurve(const mpv_node &picture);
    void askForEnd() const;
    void setRead(bool isRead);
    void end();
    void tell();
    void draw();
    int timeLeft() const;

    const film::Start::Kind m_kind;
    const bool m_hasSound;
    const int m_wakeup;
    mpv_handle *const m_engine;
    std::optional<Canvas> m_canvas;
    std::unique_ptr<Source> m_source;
    std::optional<double> m_start;
    bool m_hasBegun = false;                        // else it's the silence of which the engine speaks
    bool m_isLoaded = false;
    bool m_hasPlayed = false;                       // or could
    bool m_isWanted = false;                        // to play
    bool m_isStalled = true;
    bool m_hasOutput = true;                        // for its sound
    bool m_isRead = false;                          // to its end
    std::optional<std::chrono::steady_clock::time_point> m_end;
    film::News m_state{.kind = film::News::State}, m_told = m_state;
};
