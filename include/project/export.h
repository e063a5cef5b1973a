// Marks the classes and functions that the module exports; everything else in its library is hidden.
#pragma once

#define ZERNA_API __attribute__((visibility("default")))
