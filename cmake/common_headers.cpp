// Intentionally empty: CMake needs a source file for the target that precompiles common_headers.h.
