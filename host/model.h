// What commands on the accounting firm's models have in common.
#pragma once

#include "project/modellkostkreis.h"

class Arguments;
class Installation;

// For who may change it; others end the program.
Ref<TModellKostKreis> ModelToChange(Installation& installation, std::int32_t number);

void ExportModel(Installation& installation, const Arguments& arguments);
void ImportModel(Installation& installation, const Arguments& arguments);
void ListModels(Installation& installation);
