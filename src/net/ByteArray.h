#pragma once

#include <algorithm>
#include <bit>
#include <concepts>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace game {

// A growing list of bytes that remembers how far it has been read. Numbers begin with their low byte. What
// reaches past the end throws, except as told. The game's own packets do without it: it is there for whoever
// names it.
class ByteArray {
public:
    template <class T>
    static constexpr bool kIsNumber = std::integral<T> || std::same_as<T, float>;

    ByteArray() = default;
    explicit ByteArray(std::string_view bytes) : mData(bytes) {}
    explicit ByteArray(std::u16string_view letters) { Put(letters); }

    template <class T>
    requires kIsNumber<T>
    void Put(T value) { Put(std::string_view(ToBytes(value))); }
    void Put(std::string_view bytes) { mData += bytes; }
    void Put(std::string_view bytes, size_t count) { mData += bytes.substr(0, count); }  // at most
    void Put(std::u16string_view letters);               // a byte each; throws for letters that need more
    void PutText(std::string_view text);                 // the low byte of each 16-bit unit
    void PutText(std::string_view text, size_t length);  // UTF-8, cut or filled up with zeros

    template <class T>
    requires kIsNumber<T>
    void Write(T value, size_t pos) {  // in place of what is there
        Write(std::string_view(ToBytes(value)), pos);
    }
    void Write(std::string_view bytes, size_t pos);

    // Past the end, some types read as 0, with a line in the log.
    template <class T>
    requires kIsNumber<T>
    void Get(T& res, size_t start) const {
        constexpr bool kReadsZero = std::same_as<T, uint64_t> || std::same_as<T, int32_t> ||
                                    std::same_as<T, uint32_t> || std::same_as<T, uint8_t>;
        res = {};
        if (kReadsZero && !Has(start, sizeof(T))) return LogEnd(start, sizeof(T));
        res = FromBytes<T>(GetRange(start, sizeof(T)));
    }
    template <class T>
    requires kIsNumber<T>
    void Get_(T& res) {  // the next
        Get(res, mRP);
        mRP += sizeof(T);
    }

    std::string GetRange(size_t start) const;
    std::string GetRange(size_t start, size_t count) const;
    std::string GetRangeAndMovePtr(size_t count);

    std::optional<std::string> GetByteArray_(
        size_t len);                        // the next; past the end none, and a line in the log
    std::string GetStringData(size_t len);  // the same as a text, up to its first zero
    template <std::integral T>
    void GetIntergerArray_(std::span<T> arr) {
        for (T& number : arr) Get_(number);
    }

    template <class T>
    static void ArraySet(std::span<T> array, const T& v) {
        std::ranges::fill(array, v);
    }
    void CopyTo(std::span<char> dst) const;
    void appendMargin(uint8_t byteLength) { mData.append(byteLength, '\0'); }
    void Move(uint8_t moveSizeLen) { mRP += moveSizeLen; }
    void Clear() { *this = {}; }
    const std::string& GetData() const { return mData; }
    size_t GetLength() const { return mData.size(); }

private:
    template <class T>
    static std::string ToBytes(T value) {
        static_assert(std::endian::native == std::endian::little);
        return {reinterpret_cast<const char*>(&value), sizeof value};
    }
    template <class T>
    static T FromBytes(const std::string& bytes) {
        if constexpr (std::same_as<T, bool>) return bytes[0] != 0;
        T value;
        std::copy(bytes.begin(), bytes.end(), reinterpret_cast<char*>(&value));
        return value;
    }
    bool Has(size_t start, size_t count) const {
        return start <= mData.size() && count <= mData.size() - start;
    }
    void Check(size_t start, size_t count) const;
    void LogEnd(size_t start, size_t count) const;

    size_t mRP = 0;
    std::string mData;
};

}  // namespace game
