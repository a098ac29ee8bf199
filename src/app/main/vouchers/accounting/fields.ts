import type { Choices } from '../../../kit/form/field.ts';
import type { Form, VoucherField } from '../page/layout.ts';

const from = (list: keyof Form, id: string, name: string): Choices => ({ from: list, id, name });
const viewing = (form: Form) => form.isOnlyShown();

/** Fields that vouchers over money have beside those of every voucher. */
export const moneyFields = {
  cashOrBank: {
    path: 'VVDTO.TDTO.ContraID',
    caption: 'Cash/Bank',
    editor: 'select',
    list: from('CashBankList', 'AccountID', 'AccountName'),
    locked: viewing,
    commit: (form) => form.header.OnCashBankChanged(),
  },
  cashOrBankBalance: { path: 'CashBankBalance', caption: 'Balance', editor: 'shown' },
  city: { path: 'VVDTO.AMDto.QueryAccountCity', caption: 'City', editor: 'shown' },
  billwise: { path: 'BillwiseText', caption: 'Billwise', editor: 'shown' },
  bankName: {
    path: 'VVDTO.TDTO.BankName',
    editor: 'suggest',
    list: ({ BankNameList }) => BankNameList,
    locked: viewing,
  },
  chequeNo: { path: 'VVDTO.TDTO.ChequeNo', locked: viewing },
  discount: {
    path: 'VVDTO.TDTO.Discount',
    editor: 'amount',
    // Elsewhere discounts are given bill by bill. Who lets customers off what they owe sells for less.
    locked: (form) =>
      viewing(form) || !form.company.DisableBillwise || (form.VoucherType === 'Receipt' && !form.app.mayChangeRates()),
  },
  statType: {
    path: 'VVDTO.TDTO.GSTStatType',
    caption: 'GST Stat-Type',
    editor: 'select',
    list: from('StatTypeList', 'ComboID', 'ComboName'),
    shown: (form) => form.ShowGSTStatType,
    locked: viewing,
  },
} satisfies Record<string, VoucherField>;
