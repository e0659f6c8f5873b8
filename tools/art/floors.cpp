// floors FOLDER FLOORS.txt : paints FOLDER/NAME.png for each floor of the text.

#include "art/base/Files.h"
#include "art/base/Program.h"
#include "art/floor/Floor.h"

int main(int count, char** arguments) {
    constexpr int Size = 1536;  // texels for the eight metres
    return art::RunProgram(count == 3, "floors FOLDER FLOORS.txt", [&] {
        std::filesystem::create_directories(arguments[1]);
        const uint64_t inputs = art::Digest(art::ReadFile(arguments[2]), art::ProgramDigest());
        std::set<std::filesystem::path> made;
        for (const art::Floor& floor : art::ReadFloors(arguments[2])) {
            const std::filesystem::path path = std::filesystem::path(arguments[1]) / (floor.name + ".png");
            made.insert(path);
            const art::Stamp stamp(path, "floor");
            if (stamp.Matches(inputs)) continue;
            art::WriteFile(path, art::Draw(floor, Size).Png());
            stamp.Set(inputs);
        }
        art::KeepOnly(made, arguments[1], "floor");
    });
}
