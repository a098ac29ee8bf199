import { ZeroIfNull } from '../../core/session/values.ts';
import { type Data, isOn } from '../../kit/data.ts';
import type { Command } from '../../kit/page/command.ts';
import { isScreen } from '../../shared/report/kinds.ts';
import type { RegisterComponent } from './register.ts';

/** The buttons beside the fields, and what some reports do with their rows. */
export function registerCommands(screen: RegisterComponent): Command[] {
  const { state, ScreenID, messages, reports, ask, app } = screen;
  const part = (name: string) => () => isOn(state.RDTO[`Layout${name}Visible`]);
  const caption = (name: string) => () => state.RDTO[`Cmd${name}Text`] || name;
  const staff = () => !app.IsAccountLogin;
  const ticked = (field: string): number[] =>
    screen
      .tickedRows()
      .map((row) => ZeroIfNull(row[field]))
      .filter((id) => id > 0);

  /** Sends the ticked rows. Answers whether the server did what was asked. */
  const act = async (ids: number[], call: () => Parameters<typeof ask>[0], done: string): Promise<boolean> => {
    if (!ids.length) {
      await messages.alert('Tick the rows first.');
      return false;
    }
    if (!(await ask(call()))) return false;
    screen.SelectedReportRows.set([]);
    messages.notice(done);
    return true;
  };
  const update = (rows: readonly Data[], ids: number[]) => reports.UpdateReportDetails(ScreenID, rows, state.DTO, ids);

  const deleteUnused = async () => {
    const unused = { 'Unused Products': 'ProductID', 'Unused Accounts': 'AccountID' }[state.DTO.RegisterType];
    if (!unused) return;
    if (!screen.rights.may('CanDelete')) return messages.alert('Cannot Delete. Permission Denied.');
    const ids = ticked(unused);
    const what = `${ids.length} ${unused === 'ProductID' ? 'product' : 'account'}${ids.length === 1 ? '' : 's'}`;
    if (ids.length && !(await messages.warn(`Delete ${what}?`, 'They cannot be brought back.'))) return;
    if (await act(ids, () => update([], ids), 'Deleted successfully.')) await screen.Show_Click();
  };
  const passEntries = async () => {
    if (!isScreen(ScreenID, 'DepreciationChart')) return;
    if (!screen.rights.may('CanAdd')) return messages.alert('Permission denied.');
    const ids = ticked('AccountID');
    if (await act(ids, () => update(screen.items(), ids), 'Entries passed successfully.')) await screen.Show_Click();
  };
  const remind = async (way: 'SMS' | 'Email') => {
    if (!isScreen(ScreenID, 'ContractAnalysis') || state.DTO.RegisterType !== 'Pending Analysis') return;
    if (!(await screen.rights.allows(way === 'SMS' ? 'CanSMS' : 'CanEmail'))) return;
    const ids = ticked('ContractRecurrenceID');
    const call = way === 'SMS' ? reports.SendReportSMS : reports.SendReportEmail;
    await act(ids, () => call.call(reports, ScreenID, ids), `${way} Sent successfully.`);
  };
  const gstFile = async () => {
    if (!isScreen(ScreenID, 'GSTReports')) return;
    const asks = isOn(app.Company.GST_QRMP_Applicable);
    const question =
      'Select <<Yes>> For QRMP JSON and <<No>> For Complete JSON. ' +
      'The QRMP file of a quarter leaves out the registered bills of its first two months that were entered until the 13th ' +
      'of the next one. If you have not sent these with the files of their months, choose <<No>>.';
    const quarterly = asks && (await messages.confirm('QRMP File?', question, ['Yes', 'No']));
    const reply = await ask(reports.CmdResendClick(ScreenID, state.DTO, quarterly));
    if (reply && (await messages.ready('The file', 'Download')))
      window.open(app.GetDownloadLink(reply.APIURL), '_blank', 'noopener');
  };
  /** Only tells why accounts could not be filed: there is no service yet that takes them. */
  const checkAccounts = async () => {
    if (!isScreen(ScreenID, 'AccountList')) return;
    if (!screen.rights.may('CanEdit')) return messages.alert('Cannot Edit. Permission Denied.');
    if (!screen.items().length) return messages.alert('No Data To Update');
  };
  const mismatches = async () => {
    if (!isScreen(ScreenID, 'GSTForm3B')) return;
    state.DTO.RegisterType = 'GST Stat-Type Mismatch Report';
    await screen.Show_Click();
  };

  const commands: Command[] = [
    { caption: 'Show', run: () => screen.CmdShow() },
    { caption: 'Options', shown: () => part('Options')() && staff(), run: () => screen.OpenOptionsDialog() },
    { caption: 'Date', shown: part('DateRange'), run: () => screen.ShowDatepopup() },
    {
      caption: caption('Resend'),
      shown: part('Resend'),
      disabled: () => !isScreen(ScreenID, 'GSTReports'),
      run: gstFile,
    },
    { caption: 'All', shown: part('SelectAll'), run: () => screen.SelectedReportRows.set(screen.shownRows()) },
    { caption: 'None', shown: part('SelectAll'), run: () => screen.SelectedReportRows.set([]) },
    { caption: caption('Edit'), shown: part('Edit'), run: deleteUnused },
    { caption: caption('Efiling'), shown: part('Efiling'), run: checkAccounts },
    { caption: caption('Update'), shown: part('Update'), run: passEntries },
    { caption: caption('Approve'), shown: part('Approve'), run: mismatches },
    { caption: caption('PrintBarcode'), shown: part('Barcode'), run: () => screen.ShowDatepopup() },
    { caption: 'Send SMS', shown: part('SendSMS'), run: () => remind('SMS') },
    { caption: 'Send EMail', shown: part('EMail'), run: () => remind('Email') },
    { caption: 'Download', run: () => screen.ExportAsExcel() },
    {
      caption: 'Print',
      shown: () => isScreen(ScreenID, 'Ledger', 'TrialBalance', 'DayBook'),
      run: () => screen.PrintReport(),
    },
  ];
  return commands.map((command) => ({ ...command, look: 'soft' }));
}
