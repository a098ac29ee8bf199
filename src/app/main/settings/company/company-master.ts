import { Component, inject } from '@angular/core';
import { isIndia, stateProblem, states } from '../../../core/constants/states.ts';
import { gstNumberProblem } from '../../../core/gst-number.ts';
import { CMDTO, LCMDTO } from '../../../core/records/organisation.ts';
import { AppService } from '../../../core/session/app-service.ts';
import { whenItApplies } from '../../../core/this-day.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { dayText } from '../../../kit/dates.ts';
import { chosen, flag } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import type { RecordField } from '../../../shared/record-screen/record-kind.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** A company, and what it is called and where it is found at one of its locations. */
interface CompanyAtLocation {
  CMDTO: CMDTO;
  LCMDTO: LCMDTO;
  LocationCombo: Data[];
  /** Vouchers exist: the day on which the books begin is settled. */
  IsUsed?: unknown;
}

const texts = (names: string, more: Partial<RecordField<CompanyAtLocation>> = {}): RecordField<CompanyAtLocation>[] =>
  names.split(' ').map((name) => ({ path: `LCMDTO.${name}`, ...more }));

/** Whoever begins in the middle of a year has books from its first day on, whatever he types. */
const midYear = (begins: unknown): string | undefined =>
  begins && !dayText(begins).startsWith('01/04/') ? 'The books begin on 1 April of this financial year.' : undefined;

const findCompany = inGrid('Company');

/** Keeps the companies of the book: names, addresses, registrations, and the remarks on their invoices. */
@Component({
  selector: 'app-company-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class CompanyMasterComponent {
  private readonly app = inject(AppService);

  /** Whoever gets a number has to charge tax from then on, unless he is under the composition scheme. */
  private whyUntaxed({ GSTNo }: LCMDTO): string {
    if (!GSTNo || isOn(this.app.Company.EnableGST)) return '';
    return 'Your bills bear no tax. If they should: "Enable GST" under Book Settings.';
  }

  protected readonly screen = new RecordScreen<CompanyAtLocation>({
    make: () => ({ CMDTO: CMDTO(), LCMDTO: LCMDTO(), LocationCombo: [] }),
    id: 'CMDTO.CompanyID',
    groups: [
      {
        columns: 3,
        fields: [
          {
            path: 'CMDTO.CompanyName',
            caption: 'Name',
            // Papers bear its name, until somebody types another for them.
            commit: ({ LCMDTO }, name, _, before) => {
              if (!LCMDTO.PrintName || LCMDTO.PrintName === before) LCMDTO.PrintName = name;
            },
          },
          { path: 'CMDTO.AliasName', caption: 'Alias' },
          {
            path: 'CMDTO.FinancialYearFrom',
            editor: 'date',
            locked: ({ IsUsed }) => IsUsed,
            warning: ({ CMDTO }) => midYear(CMDTO.FinancialYearFrom),
          },
          flag('CMDTO.IsInactive', 'Inactive'),
        ],
      },
    ],
    tabs: [
      {
        title: 'Basic Info',
        groups: [
          {
            columns: 3,
            fields: [
              chosen('LCMDTO.LocationID', 'LocationCombo', 'LocationID', 'LocationName', {
                caption: 'Location',
                finds: true,
                list: { from: (record) => record.LocationCombo, id: 'LocationID', name: 'LocationName' },
                shown: ({ LocationCombo }) => LocationCombo.length,
                commit: ({ CMDTO: { CompanyID } }, LocationID, screen) =>
                  screen.turnTo({ ...LCMDTO(), CompanyID, LocationID }),
              }),
              {
                path: 'LCMDTO.BeginDate',
                editor: 'date',
                locked: ({ IsUsed }) => IsUsed,
                warning: ({ LCMDTO }) => midYear(LCMDTO.BeginDate),
              },
              ...texts('PrintName Subcaption Address1 Address2 Address3 Area City PostalCode Country'),
              ...texts('State', {
                editor: 'suggest',
                list: ({ LCMDTO }) => (isIndia(LCMDTO.Country) ? Object.keys(states) : []),
                problem: ({ LCMDTO: { State, Country } }) => stateProblem({ State, Country }),
              }),
              ...texts('Zone'),
              ...texts('Phone1 Phone2 MobileNo', { editor: 'phone' }),
              ...texts('Fax'),
              ...texts('EMail', { caption: 'E-Mail', editor: 'email' }),
              ...texts('Website'),
              ...texts('GSTNo', {
                caption: 'GST No',
                warning: ({ LCMDTO }) =>
                  gstNumberProblem(LCMDTO.GSTNo, { state: LCMDTO.State }) || this.whyUntaxed(LCMDTO),
              }),
              ...texts('GSTNoFrom', { caption: 'GST No From', editor: 'date', since: whenItApplies }),
              ...texts('GSTNoBefore', {
                caption: 'GST No Until Then',
                shown: ({ LCMDTO }) => LCMDTO.GSTNoBefore !== undefined,
                warning: ({ LCMDTO }) => gstNumberProblem(LCMDTO.GSTNoBefore, { state: LCMDTO.State }),
              }),
              ...texts('EarlierGSTNo', {
                caption: 'Earlier GST No',
                locked: () => true,
                shown: ({ LCMDTO }) => LCMDTO.EarlierGSTNo,
              }),
              ...texts('ServiceTaxNo FSSAINo'),
              ...texts('Remarks', { span: 3 }),
            ],
          },
        ],
      },
      {
        title: 'Invoice Details',
        groups: [{ columns: 1, fields: texts('Remarks1 Remarks2 Remarks3 Remarks4 Remarks5', { editor: 'area' }) }],
      },
    ],
    rules: [['Name is required.', 'CMDTO.CompanyName']],
    // One that was saved just now is known by its name.
    key: ({ CMDTO, LCMDTO }) => ({ ...LCMDTO, CompanyName: CMDTO.CompanyName }),
    fill: (place, { masters }) => masters.FillCompanyMaster(place),
    taken: ({ CompanyMasterTable, LCMDTO, LocationCombo, IsUsed }) => ({
      CMDTO: CompanyMasterTable,
      LCMDTO,
      LocationCombo,
      IsUsed,
    }),
    save: ({ CMDTO, LCMDTO }, { masters }) => masters.SaveCompany(CMDTO, LCMDTO),
    renews: true,
    next: 'fill',
    remove: ({ CMDTO }, { masters }) => masters.DeleteCompany(CMDTO.CompanyID),
    search: async (screen, typed) => {
      const CompanyID = await findCompany(screen, typed);
      return CompanyID && { ...LCMDTO(), CompanyID };
    },
    // Whoever comes here looks for the company and the place in which he works.
    begin: (screen) => {
      const { LocationCompanyID } = screen.app.Company;
      return screen.FillDetails({ ...LCMDTO(), LocationCompanyID });
    },
  });
}
