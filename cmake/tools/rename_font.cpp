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
    const int tables = font.size() > 12 ? static_cast<unsigned char>(font[4]) << 8 | static_cast<unsigned char>(font[5]) : 0;
    for (int i = 0; i < tables; ++i) {
        const std::size_t entry = 12 + 16 * i;
        if (font.compare(entry, 4, "name") != 0)
            continue;
        const std::size_t start = numberAt(font, entry + 8), length = numberAt(font, entry + 12);
        std::string names = font.substr(start, length);
        replaceAll(names, argv[3], argv[4]);
        replaceAll(names, utf16(argv[3]), utf16(argv[4]));
        font.replace(start, length, names);
        std::ofstream copy(argv[2], std::ios::binary);
        copy << font;
        return copy.good() ? 0 : 1;
    }
    std::cerr << argv[1] << " has no names\n";
    return 1;
}
