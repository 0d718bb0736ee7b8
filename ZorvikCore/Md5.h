#pragma once
// The MD5 of some bytes as 32 upper-case hexadecimal digits: for telling contents apart, not for security.
#include <string>
#include <string_view>

std::string Md5(std::string_view bytes);
