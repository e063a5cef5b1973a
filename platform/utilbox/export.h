// Marks the classes and functions that the layer exports; everything else in its library is hidden.
#pragma once

#define PLATFORM_API __attribute__((visibility("default")))
