#!/usr/bin/env python3
"""Writes the lists of emoji beside this file, from Debian's unicode-data and unicode-cldr-core."""
import pathlib
import re
import xml.etree.ElementTree as tree

UNICODE = pathlib.Path("/usr/share/unicode")
HERE = pathlib.Path(__file__).parent
CATEGORIES = {
    "Smileys & Emotion": "smileys", "People & Body": "smileys", "Animals & Nature": "animals", "Food & Drink": "foods",
    "Activities": "activities", "Travel & Places": "travel", "Objects": "objects", "Symbols": "symbols", "Flags": "flags",
}
TONES = "\U0001F3FB\U0001F3FC\U0001F3FD\U0001F3FE\U0001F3FF"
PEOPLE = "\U0001F468\U0001F469\U0001F9D1"
HEAD = """\
# Emoji, English name, further words to find it by, "tones" where it has skin tones. Written by make_emoji.py.
# Data: © 1991-2022 Unicode, Inc., https://www.unicode.org/license.txt
"""


def with_tone(emoji, tone):
    """As EmojiEntry::withTone() does it."""
    rest = emoji[1:].removeprefix("\uFE0F")
    return emoji[0] + tone + rest + (tone if rest and rest[-1] in PEOPLE else "")


def annotations():
    words = {}
    for folder in "annotations", "annotationsDerived":
        for note in tree.parse(UNICODE / "cldr/common" / folder / "en.xml").iter("annotation"):
            if note.get("type") is None:
                words[note.get("cp")] = re.findall(r"[^\s|:,“”()]+", note.text.lower())
    return words


def main():
    words = annotations()
    lists = {name: [] for name in CATEGORIES.values()}
    category, complete = None, set()
    for line in (UNICODE / "emoji/emoji-test.txt").read_text().splitlines():
        if line.startswith("# group: "):
            category = CATEGORIES.get(line.removeprefix("# group: "))
        found = re.match(r"([0-9A-F ]+?) *; fully-qualified +# \S+ E[\d.]+ (.+)", line)
        if not found:
            continue
        emoji = "".join(chr(int(code, 16)) for code in found[1].split())
        complete.add(emoji)
        if category and not any(tone in emoji for tone in TONES):
            lists[category].append((emoji, found[2]))
    for category, entries in lists.items():
        lines = []
        for emoji, name in entries:
            known = set(re.findall(r"[^\s:,“”()]+", name.lower()))
            more = dict.fromkeys(word for word in words.get(emoji.replace("\uFE0F", ""), []) if word not in known)
            tones = "tones" if with_tone(emoji, TONES[0]) in complete else ""
            lines.append("\t".join([emoji, name, " ".join(more), tones]).rstrip())
        (HERE / f"{category}.txt").write_text(HEAD + "\n".join(lines) + "\n")


main()
