#include "net/ByteArray.h"

#include <stdexcept>

#include "base/Log.h"
#include "base/Text.h"
#include "net/TextEncode.h"

namespace game {

static std::string Describe(size_t start, size_t count, size_t size) {
    return std::to_string(count) + " bytes at " + std::to_string(start) + " are not within " +
           std::to_string(size);
}

void ByteArray::Check(size_t start, size_t count) const {
    if (!Has(start, count)) throw std::out_of_range(Describe(start, count, mData.size()));
}

void ByteArray::LogEnd(size_t start, size_t count) const {
    LogError("ByteArray: " + Describe(start, count, mData.size()));
}

void ByteArray::Put(std::u16string_view letters) {
    for (const char16_t letter : letters)
        if (letter > 255) throw std::overflow_error("a letter does not fit into a byte");
    for (const char16_t letter : letters) mData += static_cast<char>(letter);
}

void ByteArray::PutText(std::string_view text) {
    while (!text.empty()) {
        const char32_t letter = TakeLetter(text);
        // Letters beyond 16 bits are two units; the first holds the upper bits.
        if (letter > 0xFFFF) mData += static_cast<char>((letter - 0x10000) >> 10);
        mData += static_cast<char>(letter);
    }
}

void ByteArray::PutText(std::string_view text, size_t length) {
    if (length > 0) mData += TextEncode::Convert::UTFString2ServerBin(text, length);
}

void ByteArray::Write(std::string_view bytes, size_t pos) {
    Check(pos, bytes.size());
    mData.replace(pos, bytes.size(), bytes);
}

std::string ByteArray::GetRange(size_t start) const {
    Check(start, 0);
    return mData.substr(start);
}

std::string ByteArray::GetRange(size_t start, size_t count) const {
    Check(start, count);
    return mData.substr(start, count);
}

std::string ByteArray::GetRangeAndMovePtr(size_t count) {
    std::string bytes = GetRange(mRP, count);
    mRP += count;
    return bytes;
}

std::optional<std::string> ByteArray::GetByteArray_(size_t len) {
    const size_t start = mRP;
    mRP += len;
    if (Has(start, len)) return mData.substr(start, len);
    LogDebug("exception:" + Describe(start, len, mData.size()));
    return {};
}

std::string ByteArray::GetStringData(size_t len) {
    const std::string bytes = GetByteArray_(len).value_or("");
    return MendText(std::string_view(bytes).substr(0, bytes.find('\0')));
}

void ByteArray::CopyTo(std::span<char> dst) const {
    if (dst.size() < mData.size()) throw std::out_of_range("the bytes do not fit");
    std::copy(mData.begin(), mData.end(), dst.begin());
}

}  // namespace game
