/*
 * Tests that compression restores its input, reads existing data and rejects damaged data, and
 * that nested exceptions are listed from the outside in. The compression tests cover text, byte
 * arrays and streams.
 */
#include <gtest/gtest.h>

#include <sstream>

#include "framework/core/files/CompressionExtensions.h"
#include "framework/core/text/ExceptionExtensions.h"

namespace Orvo::Core {
namespace {

namespace Extensions = CompressionExtensions;

TEST(CompressionExtensions, RestoresCompressedText) {
    // The last text contains a null character, so its length is given explicitly; otherwise the
    // string would end before it.
    for (const std::string& text : {std::string(), std::string("Grüße \U0001F600"), std::string(100'000, 'a'), std::string("\0b", 2)}) {
        EXPECT_EQ(Extensions::DecompressFromBase64(Extensions::CompressToBase64(text)), text);
        for (auto level : {CompressionLevel::Optimal, CompressionLevel::Fastest, CompressionLevel::NoCompression}) {
            std::stringstream input("skipped " + text), packed, unpacked;
            // Moves the read position past the 8 characters of the prefix. The result must still
            // contain them, so CompressTo has to start at the beginning of the stream.
            input.ignore(8);
            Extensions::CompressTo(input, packed, level);
            Extensions::DecompressTo(packed, unpacked);
            EXPECT_EQ(unpacked.str(), "skipped " + text);
        }
    }
}

TEST(CompressionExtensions, ReadsDataCompressedByOtherPrograms) {
    // A fixed input checks the format itself. A round trip would still succeed if both directions
    // changed in the same way.
    EXPECT_EQ(Extensions::DecompressFromBase64("cy86vOfw/FQA"), "Grüße");
    EXPECT_EQ(Extensions::DecompressFromByteArray({}), "");
}

TEST(CompressionExtensions, ThrowsForDamagedData) {
    Extensions::Bytes packed = Extensions::CompressToByteArray("some text, some more text");
    packed.resize(packed.size() / 2);
    EXPECT_THROW(Extensions::Decompress(packed), std::runtime_error);
    // These have a wrong length, a character outside the alphabet, too much padding, padding in
    // the middle and nothing but padding.
    for (const char* text : {"cy8", "cy8!", "c===", "c=8b", "===="}) {
        EXPECT_THROW(Extensions::DecompressFromBase64(text), std::runtime_error) << text;
    }
}

TEST(ExceptionExtensions, ListsNestedExceptions) {
    std::exception_ptr error;
    try {
        try {
            throw std::out_of_range("inner");
        } catch (...) {
            // Attaches the exception being handled, so this must be called inside the catch block.
            std::throw_with_nested(std::runtime_error("outer"));
        }
    } catch (...) {
        error = std::current_exception();
    }
    EXPECT_EQ(ExceptionExtensions::MessagesWithInner(error), "outer\ninner");
    EXPECT_EQ(ExceptionExtensions::InnerExceptionsAndSelf(error).size(), 2);
    EXPECT_EQ(ExceptionExtensions::MessagesWithInner(nullptr), "");
}

}  // namespace
}  // namespace Orvo::Core
