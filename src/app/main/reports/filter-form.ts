import { accountGroups } from '../../core/constants/account-groups.ts';
import { type Data, isOn } from '../../kit/data.ts';
import type { Field } from '../../kit/form/field.ts';
import type { RegisterComponent } from './register.ts';
import { PickBox } from '../../shared/pick-box.ts';
import { isScreen } from '../../shared/report/kinds.ts';

type Register = RegisterComponent['state'];
const texts =
  (list: string) =>
  ({ RDTO }: Register): string[] =>
    RDTO[list];

/** Reports also tell of those who have gone, and of what is sold no more. */
const everything = { IncludeInactive: true };

/** The fields above a report. The layout record says which are shown, and what they are called. */
export const filterFields = (screen: RegisterComponent): Field<Register>[] => {
  const part = (name: string, field: Partial<Field<Register>> & { path: string }): Field<Register> => ({
    caption: ({ RDTO }) => RDTO[`Layout${name}Text`],
    shown: ({ RDTO }) => isOn(RDTO[`Layout${name}Visible`]),
    ...field,
  });
  const vendors = isScreen(screen.ScreenID, 'VendorPerformance', 'PurchaseVsSales', 'VendorStockAndSales');
  return [
    part('RegisterType', {
      path: 'DTO.RegisterType',
      editor: 'select',
      list: texts('RegisterTypeCombo'),
      commit: () => screen.RegisterEditValueChange(),
    }),
    part('VoucherType', {
      path: 'DTO.VoucherType',
      editor: 'select',
      span: 2,
      list: { from: 'VoucherTypeCombo', id: 'VoucherType', name: 'VoucherType' },
    }),
    part('AccountName', {
      path: 'DTO.SelectedAccountNames',
      editor: PickBox,
      kind: 'account',
      span: 3,
      filter: (): Data => ({ ...everything, ...(vendors && { AcGroupIDs: String(accountGroups.vendors) }) }),
      shown: ({ RDTO }) => isOn(RDTO.LayoutAccountNameVisible) && !screen.app.IsAccountLogin,
      commit: (_, choice?: Data) => screen.chooseAccount(choice),
    }),
    part('SearchValue', { path: 'DTO.SearchValue' }),
    part('ProductName', {
      path: 'DTO.SelectedProductNames',
      caption: 'Product Name',
      editor: PickBox,
      kind: 'product',
      span: 3,
      filter: () => everything,
      commit: (_, choice?: Data) => screen.chooseProduct(choice),
    }),
    part('Status', {
      path: 'DTO.Status_Sort',
      editor: 'select',
      list: texts('StatusCombo'),
      commit: () => screen.hide(),
    }),
    part('BatchNo', {
      path: 'DTO.BatchIDs',
      editor: 'select',
      list: { from: 'BatchCombo', id: 'BatchID', name: 'BatchName' },
    }),
    part('DueDays', { path: 'DTO.DueDays', editor: 'number' }),
    part('SummaryOn', {
      path: 'DTO.SummaryOn',
      editor: 'select',
      list: texts('SummaryCombo'),
      commit: () => screen.hide(),
    }),
    part('ProductWise', {
      path: 'DTO.ChkProductWise',
      editor: 'flag',
      caption: ({ RDTO }) => RDTO.ChkProductwiseText,
    }),
    part('VouDate', { path: 'DTO.VouDate', editor: 'date', caption: 'Entry Date' }),
  ];
};
