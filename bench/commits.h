// How often a user's entry waits for the disk.
#pragma once

#include "mandantenjahr.h"

#include <array>
#include <filesystem>
#include <fstream>

inline std::uint32_t Zahl(const char* bytes) {
    std::uint32_t zahl = 0;
    for (int i = 0; i < 4; ++i) zahl = zahl << 8 | static_cast<unsigned char>(bytes[i]);
    return zahl;
}

// The transactions in a database's log. It is a header of 32 bytes (page size at 8, the log's mark at 16) and
// frames of 24 bytes (at 4 the size of the database, where a transaction ends, and the mark at 8) and a page.
inline int CountCommits(const std::filesystem::path& log) {
    std::ifstream file(log, std::ios::binary);
    std::array<char, 32> kopf;
    if (!file.read(kopf.data(), kopf.size())) return 0;
    int commits = 0;
    for (std::array<char, 24> frame; file.read(frame.data(), frame.size()); file.ignore(Zahl(&kopf[8])))
        if (std::equal(&frame[8], &frame[16], &kopf[16]) && Zahl(&frame[4])) ++commits;
    return commits;
}

// Of the client, of the accounting firm and of the manager.
inline int CountCommits(Mandant2024& mandant) {
    int commits = 0;
    for (const auto& file :
         std::filesystem::directory_iterator(std::filesystem::path(mandant.File()).parent_path()))
        if (file.path().extension() == ".db-wal") commits += CountCommits(file.path());
    return commits;
}
