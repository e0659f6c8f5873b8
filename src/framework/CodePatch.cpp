#include "framework/CodePatch.h"

#include <dlfcn.h>
#include <link.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstring>
#include <stdexcept>
#include <vector>

#include "base/Text.h"
#include "base/packages/Packages.h"
#include "base/records/Codec.h"
#include "schema/Archives.h"

namespace game {
namespace {

// A function or variable of a library.
struct Symbol {
    std::string m_Name;
    size_t m_Length;
    bool m_IsFunction;
};

std::vector<Symbol> ListSymbols(const std::string& library) {
    if (library.size() < sizeof(ElfW(Ehdr)) || !library.starts_with(ELFMAG))
        throw std::runtime_error("the patch holds no library");
    const auto* file = library.data();
    const auto& head = *reinterpret_cast<const ElfW(Ehdr)*>(file);
    const auto* sections = reinterpret_cast<const ElfW(Shdr)*>(file + head.e_shoff);
    std::vector<Symbol> symbols;
    for (size_t i = 0; i < head.e_shnum; ++i) {
        if (sections[i].sh_type != SHT_DYNSYM) continue;
        const char* names = file + sections[sections[i].sh_link].sh_offset;
        const auto* first = reinterpret_cast<const ElfW(Sym)*>(file + sections[i].sh_offset);
        for (const auto* symbol = first; symbol < first + sections[i].sh_size / sizeof *first; ++symbol) {
            const int type = ELF64_ST_TYPE(symbol->st_info);
            if (symbol->st_shndx != SHN_UNDEF && (type == STT_FUNC || type == STT_OBJECT))
                symbols.push_back({names + symbol->st_name, symbol->st_size, type == STT_FUNC});
        }
    }
    return symbols;
}

// Loading a library sets its variables to their first values, and those that the program has too are the
// program's. This gives them back what they held.
class KeptVariables {
public:
    KeptVariables(void* program, const std::vector<Symbol>& symbols) {
        for (const Symbol& symbol : symbols)
            if (void* place = symbol.m_IsFunction ? nullptr : dlsym(program, symbol.m_Name.c_str()))
                m_Kept.push_back({place, std::string(static_cast<const char*>(place), symbol.m_Length)});
    }
    ~KeptVariables() {
        for (const auto& [place, bytes] : m_Kept)
            if (std::memcmp(place, bytes.data(), bytes.size()) != 0)  // constants cannot be written
                std::memcpy(place, bytes.data(), bytes.size());
    }
    KeptVariables(const KeptVariables&) = delete;
    KeptVariables& operator=(const KeptVariables&) = delete;

private:
    std::vector<std::pair<void*, std::string>> m_Kept;
};

void* OpenLibrary(const std::string& library) {
    const int file = memfd_create("patch", MFD_CLOEXEC);  // nobody can change it behind our back
    const bool isWhole = write(file, library.data(), library.size()) == static_cast<ssize_t>(library.size());
    void* opened =
        isWhole ? dlopen(("/proc/self/fd/" + std::to_string(file)).c_str(), RTLD_NOW | RTLD_LOCAL) : nullptr;
    const char* fault = opened ? nullptr : dlerror();
    close(file);
    if (!opened) throw std::runtime_error(fault ? fault : "there is no memory for the patch");
    return opened;
}

// jmp *(%rip), and behind it the address to go to.
constexpr unsigned char kJump[] = {0xFF, 0x25, 0, 0, 0, 0};
constexpr unsigned char kNothing = 0x90;
constexpr size_t kRoom = sizeof kJump + sizeof(void*);

// Whether a function begins with the room that the compiler leaves for this.
bool HasRoom(const unsigned char* function) {
    if (std::memcmp(function, kJump, sizeof kJump) == 0) return true;  // of an earlier patch
    for (size_t i = 0; i < kRoom; ++i)
        if (function[i] != kNothing) return false;
    return true;
}

void Redirect(unsigned char* function, void* target) {
    const auto page = static_cast<uintptr_t>(sysconf(_SC_PAGESIZE));
    const uintptr_t first = reinterpret_cast<uintptr_t>(function) / page * page;
    const size_t length = reinterpret_cast<uintptr_t>(function) + kRoom - first;
    void* place = reinterpret_cast<void*>(first);
    if (mprotect(place, length, PROT_READ | PROT_WRITE | PROT_EXEC) != 0)
        throw std::runtime_error("this system lets no code be changed");
    std::memcpy(function + sizeof kJump, &target, sizeof target);
    std::memcpy(function, kJump, sizeof kJump);
    mprotect(place, length, PROT_READ | PROT_EXEC);
}

}  // namespace

std::string GetBuildId() {
    std::string id;
    const auto search = [](dl_phdr_info* program, size_t, void* result) {
        for (int i = 0; i < program->dlpi_phnum; ++i) {
            const ElfW(Phdr)& part = program->dlpi_phdr[i];
            if (part.p_type != PT_NOTE) continue;
            const auto align = [](size_t size) { return (size + 3) / 4 * 4; };
            const char* note = reinterpret_cast<const char*>(program->dlpi_addr + part.p_vaddr);
            for (const char* end = note + part.p_memsz; note < end;) {
                const auto& head = *reinterpret_cast<const ElfW(Nhdr)*>(note);
                const char* text = note + sizeof head + align(head.n_namesz);
                if (head.n_type == NT_GNU_BUILD_ID)
                    *static_cast<std::string*>(result) += BytesToDigits({text, head.n_descsz});
                note = text + align(head.n_descsz);
            }
        }
        return 1;  // the program comes first, its libraries don't matter
    };
    dl_iterate_phdr(search, &id);
    return id;
}

std::string PackCodePatch(const std::string& buildId, const std::string& library) {
    Archives::CodePatch patch;
    patch.Build = buildId;
    patch.Library = library;
    std::string bytes;
    EncodeRecord(patch, bytes);
    return bytes;
}

void LoadCodePatch(std::string_view bytes, const std::string& publicKey) {
#ifndef __x86_64__
    throw std::runtime_error("there are no patches for this processor");
#endif
    if (publicKey.empty()) throw std::runtime_error("nobody is known who may sign patches");
    Archives::CodePatch patch;
    if (!DecodeRecord(ReadSigned(bytes, kForCode, publicKey), patch) || !patch.Library)
        throw std::runtime_error("the patch is damaged");
    if (patch.Build != GetBuildId()) throw std::runtime_error("the patch is for another build");

    const std::vector<Symbol> symbols = ListSymbols(*patch.Library);
    void* program = dlopen(nullptr, RTLD_NOW);
    void* library = nullptr;
    {
        const KeptVariables kept(program, symbols);
        library = OpenLibrary(*patch.Library);
    }
    for (const Symbol& symbol : symbols) {
        if (!symbol.m_IsFunction) continue;
        auto* old = static_cast<unsigned char*>(dlsym(program, symbol.m_Name.c_str()));
        if (old && HasRoom(old)) Redirect(old, dlsym(library, symbol.m_Name.c_str()));
    }
}

}  // namespace game
