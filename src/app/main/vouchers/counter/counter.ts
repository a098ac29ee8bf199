import { figuresIn } from '../../../core/money-text.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { enterEditor } from '../../../kit/form/form.ts';
import { readNumber } from '../../../kit/numbers.ts';
import type { Command } from '../../../kit/page/command.ts';
import { findProduct } from '../page/choose-product.ts';
import { expenses, finalTotals, headerFields, pick, totals } from '../page/header-fields.ts';
import { currencyOf } from '../page/in-currency.ts';
import { itemColumns, itemsInBrief } from '../page/item-columns.ts';
import type { Form, VoucherField, VoucherLayout } from '../page/layout.ts';
import { CodeBox } from './code-box.ts';

const { party, fromWarehouse, remarks, amount } = headerFields;
const viewing = (form: Form) => form.isOnlyShown();
/** The cashier asks for what stands there large: what was paid in advance is no part of it. */
const toPay = (form: Form) => figuresIn(currencyOf(form), form.LeftToPay);
const takesMoney = ({ VVDTO }: Form) => isOn(VVDTO.AffectLedger);

/** Several people may serve one customer: each is chosen before what he sells. */
const salesPerson: VoucherField<'items'> = {
  ...headerFields.salesPerson,
  commit: (form, _, before: number) => form.counter.sellerChosen(before),
};

/** What is typed or scanned for each article. */
const entry: VoucherField<'items'>[] = [
  {
    path: 'VVDTO.CmbTypeText',
    caption: 'Type',
    editor: 'select',
    list: ['SALES', 'RETURN'],
    shown: ({ VVDTO }) => isOn(VVDTO.LblTypeVisible),
    locked: viewing,
  },
  { ...salesPerson, caption: 'Saleperson' },
  {
    path: 'TypedCode',
    caption: 'Product Code',
    editor: CodeBox,
    span: 2,
    locked: viewing,
    commit: (form) => form.counter.takeTyped(),
  },
  {
    path: 'VVDTO.TxtRateText',
    caption: 'Rate',
    editor: CodeBox,
    shown: ({ VVDTO, app }) => isOn(VVDTO.LayoutRateVisible) && app.mayChangeRates(),
    locked: viewing,
    commit: ({ VVDTO, counter }, rate: string) => {
      VVDTO.TxtRateText = readNumber(rate) ?? 0;
      counter.takeTyped();
    },
  },
  {
    path: 'Select',
    editor: 'button',
    locked: viewing,
    commit: (form) => form.counter.takeTyped(),
  },
  { path: 'Search', editor: 'button', key: 'F8', locked: viewing, commit: findProduct },
];

/** Who buys, and what is given back of what he hands over. */
const customer: VoucherField<'items'>[] = [
  {
    path: 'VVDTO.AMDto.QueryMobileNo',
    caption: 'Mobile No',
    editor: 'phone',
    placeholder: '[F6]',
    locked: viewing,
    commit: ({ loading }, mobile: string) => loading.GetFirstAccountIDByMobileNo(mobile),
  },
  {
    ...party,
    span: 2,
    searched: (form) => form.toFirstEditor(),
    filter: (form): Data => ({ ...party.filter(form), IsPOSMode: true, ScreenID: form.VVDTO.ScreenID }),
  },
  { path: 'VVDTO.TxtAccountBalanceText', caption: 'Balance', editor: 'shown' },
  {
    path: 'VVDTO.BMDTO.AmountReceived',
    caption: 'Received',
    editor: 'amount',
    shown: takesMoney,
    locked: viewing,
    commit: (form) => form.totals.showChange(),
  },
  { path: 'VVDTO.BMDTO.AmountRefund', caption: 'Refund', editor: 'total', shown: takesMoney },
];

const save = (form: Form): Command => ({
  caption: 'Save',
  key: 'F10',
  icon: 'save',
  look: 'next',
  shown: () => isOn(form.VVDTO.CmdSaveVisible),
  disabled: () => form.DisableBtnSave,
  run: (byKey) => form.counter.save(byKey),
});

/** Finds a product by its name. The bar does not show it, because its button stands beside the codes. */
const find = (form: Form): Command => ({
  caption: 'Search',
  key: 'F8',
  shown: () => false,
  anytime: true,
  run: () => findProduct(form),
});

/** Nobody has to look for the mouse: these lead to the customer, and back to the codes. */
const toCustomer = (): Command => ({
  caption: 'Customer',
  key: 'F6',
  shown: () => false,
  anytime: true,
  run: () => {
    const mobile = document.querySelector<HTMLElement>('[name="VVDTO.AMDto.QueryMobileNo"]');
    if (mobile) enterEditor(mobile);
  },
});
const toCodes = (form: Form): Command => ({
  caption: 'Product Code',
  key: 'Escape',
  shown: () => false,
  anytime: true,
  run: () => form.toFirstEditor(),
});

const otherDetails = (form: Form): Command => ({
  caption: 'Other Details',
  icon: 'list',
  shown: () => form.ShowBtnOtherDetails && !form.app.IsAccountLogin,
  run: async () => {
    await form.header.ShowOtherDetails();
    form.toFirstEditor();
  },
});

const payments = (form: Form): Command => ({
  caption: 'Payment Details',
  key: 'F7',
  icon: 'payments',
  shown: () => isOn(form.VVDTO.LblBtnPaymentModeVisible),
  run: () => form.counter.pay(),
});

/** Nobody looks for HSN codes there, and what is looked at stays in sight. */
const columns = (form: Form) => itemColumns(form).filter(({ field }) => field !== 'HSNCode');

/** Sells over the counter: each code becomes a line, wherever the cursor is when it is scanned. */
export const counter: VoucherLayout<'items'> = {
  begin: ({ VVDTO }) => void Object.assign(VVDTO, { IsPOSMode: true, TxtRateText: '' }),
  top: [{ labels: 'above', groups: [{ columns: 7, fields: entry }] }],
  // Whoever types the next code without a look would else type it into the quantity of another article.
  rows: { label: 'Items', columns, brief: itemsInBrief, enter: 'home' },
  side: [
    {
      groups: [
        {
          columns: 1,
          fields: [
            ...pick('company', 'series', 'number', 'date', 'location', 'locationWarehouse'),
            { ...fromWarehouse, caption: 'From' },
            { ...salesPerson, shown: ({ VVDTO }) => isOn(VVDTO.LblSalespersonSideVisible) },
          ],
        },
      ],
    },
    { groups: [totals] },
    { table: expenses },
    { groups: [finalTotals] },
    { labels: 'above', groups: [{ columns: 1, fields: [remarks] }] },
  ],
  foot: [
    {
      labels: 'above',
      groups: [{ columns: 6, fields: customer }],
      shown: ({ VVDTO }) => isOn(VVDTO.TabAccountInfoVisible),
    },
    {
      at: 'right',
      labels: 'above',
      groups: [{ columns: 1, fields: [{ ...amount, quiet: true, text: toPay }] }],
    },
  ],
  home: ['TypedCode'],
  large: true,
  scanned: (form, code) => form.counter.take(code),
  commands: [
    save,
    ...(['edit', 'print', 'cancelEdit', 'new', 'delete', 'cancel'] as const),
    find,
    toCustomer,
    toCodes,
    payments,
    otherDetails,
    ...(['makeInvoice', 'next', 'previous'] as const),
  ],
};
