#include "Platform/Windows/Modules/LibraryFile.h"

#include <algorithm>
#include <cstring>
#include <elf.h>
#include <vector>

namespace loader {
namespace {
class Library {
public:
    explicit Library(const OpenFile& file) : file(file) {}

    bool IsSound() {
        if (!file.ReadRecord(0, header) || std::memcmp(header.e_ident, ELFMAG, SELFMAG) != 0 ||
            header.e_ident[EI_CLASS] != ELFCLASS64 || header.e_type != ET_DYN ||
            header.e_phentsize != sizeof(Elf64_Phdr))
            return false;
        const auto table = file.ReadTable<Elf64_Phdr>(header.e_phoff, header.e_phnum);
        if (!table || table->empty()) return false;
        segments = *table;
        return std::all_of(segments.begin(), segments.end(),
                           [&](const Elf64_Phdr& segment) {
                               return segment.p_offset <= file.Size() &&
                                      segment.p_filesz <= file.Size() - segment.p_offset;
                           }) &&
               HasSoundTables();
    }

    // False when the sections can't be found, or this one isn't loaded with the library.
    bool FindSection(const std::string& wanted, LoadedSection& section) const {
        const auto sections = file.ReadTable<Elf64_Shdr>(header.e_shoff, header.e_shnum);
        if (!sections || sections->empty()) return bool(sections);
        if (header.e_shstrndx >= sections->size()) return false;
        const Elf64_Shdr& table = (*sections)[header.e_shstrndx];
        const auto names = file.ReadTable<char>(table.sh_offset, table.sh_size);
        if (!names || names->empty() || names->back() != 0) return false;
        for (const Elf64_Shdr& found : *sections) {
            if (found.sh_name >= names->size()) return false;
            if (&(*names)[found.sh_name] != wanted) continue;
            const uint64_t last = found.sh_size > 0 ? found.sh_size - 1 : 0;
            if (OffsetOf(found.sh_addr) != found.sh_offset ||
                OffsetOf(found.sh_addr + last) != found.sh_offset + last)
                return false;
            section = {found.sh_addr, found.sh_size};
        }
        return true;
    }

private:
    bool IsLoaded(uint64_t address) const {
        return std::any_of(segments.begin(), segments.end(), [&](const Elf64_Phdr& segment) {
            return segment.p_type == PT_LOAD && address >= segment.p_vaddr &&
                   address - segment.p_vaddr < segment.p_memsz;
        });
    }
    uint64_t End() const {
        uint64_t end = 0;
        for (const Elf64_Phdr& segment : segments)
            if (segment.p_type == PT_LOAD) end = std::max(end, segment.p_vaddr + segment.p_memsz);
        return end;
    }
    // Where an address of the loaded library comes from in the file.
    uint64_t OffsetOf(uint64_t address) const {
        for (const Elf64_Phdr& segment : segments)
            if (segment.p_type == PT_LOAD && address >= segment.p_vaddr &&
                address - segment.p_vaddr < segment.p_filesz)
                return address - segment.p_vaddr + segment.p_offset;
        return UINT64_MAX;
    }

    // What the system's loader goes by: places to fill in, the symbols that they name, and the symbols'
    // names.
    bool HasSoundTables() const {
        const auto dynamic = std::find_if(segments.begin(), segments.end(), [](const Elf64_Phdr& segment) {
            return segment.p_type == PT_DYNAMIC;
        });
        if (dynamic == segments.end()) return false;
        const auto entries =
            file.ReadTable<Elf64_Dyn>(dynamic->p_offset, dynamic->p_filesz / sizeof(Elf64_Dyn));
        uint64_t values[DT_NUM] = {};
        for (const Elf64_Dyn& entry : entries.value_or(std::vector<Elf64_Dyn>()))
            if (entry.d_tag >= 0 && entry.d_tag < DT_NUM && entry.d_tag != DT_NEEDED)
                values[entry.d_tag] = entry.d_un.d_val;
        const auto names = file.ReadTable<char>(OffsetOf(values[DT_STRTAB]), values[DT_STRSZ]);
        if (!names || names->empty() || names->back() != 0) return false;
        for (const Elf64_Dyn& entry : *entries) {
            const bool isName = entry.d_tag == DT_NEEDED || entry.d_tag == DT_SONAME;
            if (isName && (entry.d_un.d_val >= names->size() || (*names)[entry.d_un.d_val] == 0))
                return false;
            if (entry.d_tag == DT_GNU_HASH && !IsSoundHash(OffsetOf(entry.d_un.d_ptr))) return false;
        }
        return AreSound(values[DT_RELA], values[DT_RELASZ], values[DT_SYMTAB], names->size()) &&
               AreSound(values[DT_JMPREL], values[DT_PLTRELSZ], values[DT_SYMTAB], names->size());
    }
    // The table by which symbols are found: buckets with the first symbol of a chain each, and the chains,
    // which end with an odd number.
    bool IsSoundHash(uint64_t offset) const {
        struct {
            uint32_t buckets, firstSymbol, filterWords, shift;
        } table;
        if (!file.ReadRecord(offset, table) || table.buckets == 0 || table.filterWords == 0) return false;
        const uint64_t start = offset + sizeof table + uint64_t(table.filterWords) * sizeof(uint64_t);
        const auto buckets = file.ReadTable<uint32_t>(start, table.buckets);
        if (!buckets) return false;
        uint32_t last = *std::max_element(buckets->begin(), buckets->end());
        if (last == 0) return true; // it has no symbols
        for (uint32_t hash = 0; hash % 2 == 0; last++) {
            const uint64_t place = start + (uint64_t(table.buckets) + last - table.firstSymbol) * sizeof hash;
            if (last < table.firstSymbol || !file.ReadRecord(place, hash)) return false;
        }
        return true;
    }
    bool AreSound(uint64_t address, uint64_t size, uint64_t symbols, size_t namesSize) const {
        if (size == 0) return true;
        const auto places = file.ReadTable<Elf64_Rela>(OffsetOf(address), size / sizeof(Elf64_Rela));
        if (!places) return false;
        uint64_t lastSymbol = 0;
        for (const Elf64_Rela& place : *places) {
            const uint64_t number = ELF64_R_SYM(place.r_info);
            if (!IsLoaded(place.r_offset) || (number == 0 && uint64_t(place.r_addend) > End())) return false;
            lastSymbol = std::max(lastSymbol, number);
        }
        const auto named = file.ReadTable<Elf64_Sym>(OffsetOf(symbols), lastSymbol + 1);
        return named && std::ranges::all_of(
                            *named, [&](const Elf64_Sym& symbol) { return symbol.st_name < namesSize; });
    }

    const OpenFile& file;
    Elf64_Ehdr header{};
    std::vector<Elf64_Phdr> segments;
};
} // namespace

bool FindLibraryResources(const OpenFile& file, LoadedSection& resources) {
    Library library(file);
    return library.IsSound() && library.FindSection(".rsrc", resources);
}
} // namespace loader
