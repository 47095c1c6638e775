// Texts for sample records, which stand in for answers while no server is reached.
#pragma once

#include <string>

std::string randomSampleText(int length);
