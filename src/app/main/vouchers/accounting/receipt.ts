import { ZeroIfNull } from '../../../core/session/values.ts';
import type { Data } from '../../../kit/data.ts';
import { amountText } from '../../../kit/numbers.ts';
import { headerFields } from '../page/header-fields.ts';
import type { Form, VoucherField, VoucherLayout } from '../page/layout.ts';
import { moneyFields } from './fields.ts';

const { company, series, number, date, party, balance, remarks, amount } = headerFields;
const { cashOrBank, cashOrBankBalance, city, bankName, chequeNo, discount, statType, billwise } = moneyFields;

/** The amount stays, whether its bills are chosen or not. */
const settle = async ({ payments }: Form): Promise<void> => void (await payments.ShowBillwise());

/** Whoever chooses the next payer may take the last one's receipt for saved. */
async function isOthers({ vouID, VVDTO, VoucherType, messages }: Form): Promise<boolean> {
  const { AccountID, AccountName } = VVDTO.AMDto;
  const { Amount } = VVDTO.TDTO;
  if (vouID || !AccountID || !ZeroIfNull(Amount)) return true;
  const whose = `${amountText(Amount)} ${VoucherType === 'Payment' ? 'to' : 'from'} ${AccountName}`;
  return messages.confirm(`${whose}: not saved yet.`, "Is it somebody else's?", ['Somebody else', 'Cancel']);
}

/** An amount that was typed before settles bills of whoever is chosen now. */
const payer: VoucherField<'amount'> = {
  ...party,
  commit: async (form, choice?: Data) => {
    const before = form.VVDTO.AMDto.AccountID;
    if (choice?.AccountID !== before && !(await isOthers(form))) return;
    await form.loading.chooseParty(choice);
    if (form.VVDTO.AMDto.AccountID !== before) await settle(form);
  },
};

/** Money that comes in or goes out: receipts and payments, dated today or later. */
export const receipt: VoucherLayout<'amount'> = {
  top: [
    {
      at: 'left',
      groups: [{ columns: 1, fields: [company, series, number, cashOrBank, cashOrBankBalance, date] }],
    },
    { groups: [{ columns: 2, fields: [payer, city, balance, billwise, statType] }] },
    {
      at: 'right',
      labels: 'above',
      groups: [
        {
          columns: 1,
          fields: [{ ...amount, caption: 'Amount', locked: (form) => form.isOnlyShown(), commit: settle }, discount],
        },
      ],
    },
    { groups: [{ columns: 2, fields: [bankName, chequeNo, { ...remarks, span: 2 }] }] },
  ],
  list: {
    label: 'Vouchers of the day',
    rows: ({ RPData }) => RPData,
    columns: () => [
      { field: 'SNo', kind: 'number', width: 72 },
      { field: 'VouNo', kind: 'number', width: 80 },
      { field: 'AccountName', width: 260 },
      { field: 'ContraName', width: 200 },
      { field: 'VoucherAmount', kind: 'amount', width: 130, sum: true },
      { field: 'Discount', kind: 'amount', width: 96, sum: true },
      { field: 'BankName', width: 130 },
      { field: 'ChequeNo', width: 104 },
      { field: 'Remarks' },
    ],
    brief: ['AccountName', 'VoucherAmount', 'VouNo', 'ContraName'],
  },
  home: [party.path],
  commands: ['save', 'edit', 'print', 'cancelEdit', 'new', 'delete', 'billwise', 'next', 'previous'],
};
