import { idOf, type Screen } from '../core/constants/screens.ts';
import { makeInvoice } from './make-invoice.ts';

test.each<[opens: Screen[], pos: boolean, VoucherType: string, leadsTo: string]>([
  [['Sales', 'POS'], false, 'Sale Order', '/vouchers/saleInvoice'],
  [['Sales', 'POS'], true, 'Sale Order', '/vouchers/pos'],
  [['POS'], false, 'Sale Order', '/vouchers/pos'],
  [['Sales'], true, 'Sale Order', '/vouchers/saleInvoice'],
  [['SalesOrder'], false, 'Sale Order', 'Your role does not open "Sales".'],
  [['Sales'], false, 'Purchase Order', 'Your role does not open "Purchase".'],
])('whose role opens %j (counter: %s) bills a %s there', async (opens, pos, VoucherType, leadsTo) => {
  const found: string[] = [];
  const tools = {
    app: { Company: {}, opens: (screen: Screen) => opens.includes(screen) },
    ask: async () => ({ ScreenID: idOf(VoucherType === 'Sale Order' ? 'Sales' : 'Purchase') }),
    messages: { alert: async (text: string) => void found.push(text) },
    router: { url: '', navigateByUrl: async (address: string) => found.push(address) > 0 },
    service: { MakeInvoice: () => undefined },
  };
  await makeInvoice(tools as never, { VouID: 1, VoucherType, pos });
  expect(found).toEqual([leadsTo]);
});
