// rename_font font copy name new-name
//
// Copies an OpenType font under another family name, so that a copy of the font which the machine may have does not
// take the place of the built-in one. Both names have the same length.
#include <cstdint>
#include <fstream>
#include <iostream>
#include <iterator>
#include <string>

static std::uint32_t numberAt(const std::string &data, std::size_t offset)
{
    std::uint32_t number = 0;
    for (int i = 0; i < 4; ++i)
        number = number << 8 | static_cast<unsigned char>(data.at(offset + i));
    return number;
}

static int shortAt(const std::string &data, std::size_t offset)
{
    return static_cast<unsigned char>(data.at(offset)) << 8 | static_cast<unsigned char>(data.at(offset + 1));
}

// Of a font's texts, by their numbers. Those that tell whose work it is, and under which licence, stay as they are.
static bool namesFamily(int text)
{
    return text == 1 || text == 3 || text == 4 || text == 6 || text == 16;
}

static std::string utf16(const std::string &text)
{
    std::string wide;
    for (const char character : text)
        wide += {'\0', character};
    return wide;
}

static void replaceAll(std::string &data, const std::string &from, const std::string &to)
{
    for (auto found = data.find(from); found != std::string::npos; found = data.find(from, found + to.size()))
        data.replace(found, from.size(), to);
}

int main(int argc, char **argv)
{
    if (argc != 5 || std::string(argv[3]).size() != std::string(argv[4]).size()) {
        std::cerr << "usage: rename_font font copy name new-name-of-the-same-length\n";
        return 1;
    }
    std::ifstream file(argv[1], std::ios::binary);
    std::string font{std::istreambuf_iterator<char>(file), {}};
    const int tables = font.size() > 12 ? shortAt(font, 4) : 0;
    for (int i = 0; i < tables; ++i) {
        const std::size_t entry = 12 + 16 * i;
        if (font.compare(entry, 4, "name") != 0)
            continue;
        const std::size_t names = numberAt(font, entry + 8), texts = names + shortAt(font, names + 4);
        for (int number = 0; number < shortAt(font, names + 2); ++number) {
            const std::size_t record = names + 6 + 12 * number;
            if (!namesFamily(shortAt(font, record + 6)))
                continue;
            const std::size_t start = texts + shortAt(font, record + 10), length = shortAt(font, record + 8);
            std::string text = font.substr(start, length);
            replaceAll(text, argv[3], argv[4]);
            replaceAll(text, utf16(argv[3]), utf16(argv[4]));
            font.replace(start, length, text);
        }
        std::ofstream copy(argv[2], std::ios::binary);
        copy << font;
        return copy.good() ? 0 : 1;
    }
    std::cerr << argv[1] << " has no names\n";
    return 1;
}
