// Takes a posted voucher out again.
#include "voucher.h"

namespace {

void Delete(const Arguments& arguments) {
    Installation installation(arguments);
    const Ref<TKostBelegI> voucher = FindVoucher(installation.Unit(), arguments[0]);
    const PtString deleted = VoucherText(*voucher);
    Require(voucher->Loesche(), "nothing was deleted");
    Tell("Deleted " + deleted);
}

} // namespace

const Command deleteCommand{"delete",
                            "ID",
                            "deletes a voucher",
                            WithUnit({}),
                            "  zerna-host delete 117\n"
                            "\n"
                            "\"find\" and \"vouchers\" show the Id of a voucher.\n",
                            Delete};
