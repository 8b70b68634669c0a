#include "sound_orders.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <span>
#include <string_view>

#include <arpa/inet.h>

namespace {

enum Number : std::uint32_t { Refused = 0, Done = 2, Play = 3, EndPlaying = 4, Record = 5, EndRecording = 6, Greet = 8, LookUp = 10,
                              PlayingIsOver = 64, RecordingIsOver = 65 };

constexpr std::uint32_t s_playing[] = {
    Play, EndPlaying,
    12, 14, 41, 42, 43, 60, 72, 74,                 // it is drained, delayed, paused, flushed, begun, buffered
    46, 81,                                         // what it is called
    20, 21, 22, 23, 24};                            // which devices there are
constexpr std::uint32_t s_recording[] = {
    Record, EndRecording,
    57, 58, 59, 73};                                // it is delayed, paused, flushed, buffered
constexpr std::string_view s_descriptions[] = {
    "media.name", "format.sample_format", "format.rate", "format.channels", "format.channel_map"};

// An order begins with its number and the one that its answer will bear. Before each part stands a letter that tells its kind.
constexpr std::size_t s_headSize = 10;

// Whether a stream has begun or ended only the answer tells. It is known by a mark in the number that it bears: no program has so many.
constexpr std::size_t s_mark = 6;
constexpr char s_begins = 0x40, s_ends = 0x20;
constexpr int s_mostStreams = 8;

constexpr char s_noText = 'N';

class Parts
{
public:
    explicit Parts(std::span<char> all) : m_rest(all) {}

    bool areLeft() const { return !m_rest.empty(); }
    char takeKind() { return take(1)[0]; }
    std::span<char> take(std::size_t size)          // less where there is no more
    {
        const auto part = m_rest.first(std::min(size, m_rest.size()));
        m_rest = m_rest.subspan(part.size());
        return part;
    }
    std::span<char> takeText() { return take(std::size_t(std::ranges::find(m_rest, 0) - m_rest.begin()) + 1); }
    bool skip(char kind)
    {
        switch (kind) {
        case '0': case '1': case 'f':
            return true;
        case 'B':
            return take(1), true;
        case 'V':
            return take(4), true;
        case 'a':
            return take(6), true;
        case 'R': case 'r': case 'T': case 'U':
            return take(8), true;
        case 'm':
            return take(takeNumber<std::uint8_t>()), true;
        case 'v':
            return take(4 * takeNumber<std::uint8_t>()), true;
        case 'x':
            return take(ntohl(takeNumber<std::uint32_t>())), true;
        default:
            return false;
        }
    }

private:
    template<typename Number>
    Number takeNumber()
    {
        Number number = 0;
        const auto bytes = take(sizeof number);
        std::memcpy(&number, bytes.data(), bytes.size());
        return number;
    }

    std::span<char> m_rest;
};

bool isAmong(const auto &some, const auto &one)
{
    return std::ranges::find(some, one) != std::end(some);
}

std::uint32_t numberOf(const std::vector<char> &order)
{
    std::uint32_t number = 0;
    if (order.size() >= s_headSize)
        std::memcpy(&number, &order[1], sizeof number);
    return ntohl(number);
}

// Whom a recording hears is up to the desktop, or to the user. By name it could be another program.
void forgetSource(std::vector<char> &order, std::span<char> name)
{
    const char *const chosen = std::getenv("PULSE_SOURCE");
    if (name.empty() || (chosen && std::string_view(chosen) == name.data()))
        return;
    const auto place = order.begin() + (name.data() - order.data());
    place[-1] = s_noText;
    order.erase(place, place + std::ptrdiff_t(name.size()));
}

// Properties may describe a stream. Others steer the server, which loads the library that one of them names.
bool makeHarmless(std::vector<char> &order)
{
    std::span<char> source;
    bool isProperty = false;
    int numbers = 0;
    for (Parts parts{std::span(order).subspan(s_headSize)}; parts.areLeft();) {
        const char kind = parts.takeKind();
        if (kind == 'P' || kind == s_noText) {      // which ends them, too
            isProperty = kind == 'P';
        } else if (kind == 't') {
            const auto text = parts.takeText();
            if (text.empty() || text.back() != 0)
                return false;
            if (!isProperty)
                source = text;
            else if (!isAmong(s_descriptions, std::string_view(text.data())))
                std::fill(text.begin(), text.end() - 1, 'x');
        } else if (kind == 'L') {
            const auto number = parts.take(4);
            if (!isProperty && (numbers == 0 || numbers == 3) && numberOf(order) == Record)      // a source, or a stream of somebody's
                std::ranges::fill(number, '\xff');
            numbers += !isProperty;
        } else if (!parts.skip(kind)) {
            return false;
        }
    }
    if (numberOf(order) == Record)
        forgetSource(order, source);
    return true;
}

} // namespace

bool sound::isGreeting(const std::vector<char> &order)
{
    return numberOf(order) == Greet;
}

bool sound::Streams::begin()
{
    const bool hasEnough = s_all++ >= s_mostStreams;
    s_all -= hasEnough;
    m_own += !hasEnough;
    return !hasEnough;
}

void sound::Streams::end()
{
    --m_own;
    --s_all;
}

void sound::limit(std::vector<char> &order, Rights rights, Streams &streams)
{
    constexpr std::size_t abilities = s_headSize + 1;       // the upper half of the version
    if (isGreeting(order) && order.size() >= abilities + 2)
        std::fill_n(&order[abilities], 2, 0);
    const std::uint32_t number = numberOf(order);
    const bool begins = number == Play || number == Record, ends = number == EndPlaying || number == EndRecording;
    const bool isOfSound = isAmong(s_playing, number) || (rights == Calling && isAmong(s_recording, number));
    if (order.size() >= s_headSize)
        order[s_mark] = 0;
    if ((rights == Everything || (isOfSound && makeHarmless(order))) && (!begins || streams.begin())) {
        if (begins || ends)
            order[s_mark] = begins ? s_begins : s_ends;
        return;
    }
    constexpr char nothing[] = {'t', '-', 0};
    order.resize(s_headSize);
    order[4] = LookUp;
    std::fill_n(&order[1], 3, 0);
    order.insert(order.end(), std::begin(nothing), std::end(nothing));
}

void sound::follow(std::vector<char> &answer, Streams &streams)
{
    if (answer.size() < s_headSize)
        return;
    const std::uint32_t number = numberOf(answer);
    char &mark = answer[s_mark];
    if ((number == Refused && mark == s_begins) || (number == Done && mark == s_ends) || number == PlayingIsOver || number == RecordingIsOver)
        streams.end();
    if (mark == s_begins || mark == s_ends)
        mark = 0;
}
