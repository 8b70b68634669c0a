#!/usr/bin/env python3
"""Makes the program's short sounds beside itself: ./make_sounds.py"""
import math
import pathlib
import random
import struct
import wave

RATE = 44100


def tone(frequency, length, decay, partials):
    """A struck tone whose higher partials fade first."""
    return [sum(strength * math.exp(-t * decay * (1 + n)) * math.sin(2 * math.pi * frequency * factor * t)
                for n, (factor, strength) in enumerate(partials))
            for t in (i / RATE for i in range(int(length * RATE)))]


def knock(pitch):
    """Knuckles on a wooden door: a low body and a short click."""
    body = tone(pitch, 0.16, 38, [(1, 0.9), (2.3, 0.5), (4.1, 0.3)])
    dice = random.Random(7)
    for i in range(int(0.006 * RATE)):
        body[i] += dice.uniform(-0.5, 0.5) * math.exp(-i / RATE * 700)
    return body


def beep(frequency, length):
    """A steady tone with soft edges."""
    return [min(1, t / 0.02, (length - t) / 0.02) * math.sin(2 * math.pi * frequency * t)
            for t in (i / RATE for i in range(int(length * RATE)))]


def silence(length):
    return [0.0] * int(length * RATE)


def write(name, parts, peak):
    """Lays (start in seconds, samples) over each other and writes them, with soft ends."""
    samples = [0.0] * max(int(start * RATE) + len(part) for start, part in parts)
    for start, part in parts:
        for i, value in enumerate(part):
            samples[int(start * RATE) + i] += value
    loudest = max(map(abs, samples))
    fade = int(0.003 * RATE)
    for i in range(fade):
        samples[i] *= min(1, i / (fade / 3))
        samples[-1 - i] *= i / fade
    with wave.open(str(pathlib.Path(__file__).with_name(name)), "wb") as file:
        file.setnchannels(1)
        file.setsampwidth(2)
        file.setframerate(RATE)
        file.writeframes(b"".join(struct.pack("<h", round(s / loudest * peak * 32767)) for s in samples))


bell = [(1, 1.0), (2, 0.25), (3.9, 0.12)]
write("msg.wav", [(0, tone(740, 0.30, 14, bell)), (0.075, tone(1109, 0.38, 12, bell))], 0.5)
write("tuktuk.wav", [(0, knock(205)), (0.17, knock(190))], 0.7)

# These two are repeated: each ends with its pause.
melody = [659, 831, 988, 1319, 988, 1319]
write("ringtone.wav", [(0, silence(2.8))] + [(0.16 * n, tone(pitch, 1.1, 6, bell)) for n, pitch in enumerate(melody)], 0.7)
write("ringback.wav", [(0, silence(4)), (0, beep(425, 1))], 0.35)
