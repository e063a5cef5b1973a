// What commands on the accounting firm's models have in common.
#pragma once

#include "project/modellkostkreis.h"

class Arguments;
class Installation;
enum class Access;

// For who has the right to models; others end the program.
Ref<TModellKostKreis> FindModel(Installation& installation, std::int32_t number, Access access);

void ExportModel(Installation& installation, const Arguments& arguments);
void ImportModel(Installation& installation, const Arguments& arguments);
void ListModels(Installation& installation);
