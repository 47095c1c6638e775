// The MD5 digest (RFC 1321), which the server's interface asks for. Not for keeping secrets.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

std::array<std::uint8_t, 16> md5(std::string_view bytes);
