// What commands on the accounting firm's models have in common.
#pragma once

class Arguments;
class Installation;

void ExportModel(Installation& installation, const Arguments& arguments);
void ImportModel(Installation& installation, const Arguments& arguments);
void ListModels(Installation& installation);
