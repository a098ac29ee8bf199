import { inject, Service } from '@angular/core';
import { Ask } from '../../core/ask.ts';
import type { Call } from '../../core/calls/call.ts';
import { MasterService } from '../../core/calls/master-service.ts';
import { AppService } from '../../core/session/app-service.ts';
import { dashedDay } from '../../kit/dates.ts';
import { Messages } from '../../kit/dialog/messages.ts';

/** Moves the session to the year before or after. The screen that is open keeps what it shows. */
@Service()
export class FinancialYear {
  private readonly session = inject(AppService);
  private readonly masters = inject(MasterService);
  private readonly ask = inject(Ask);
  private readonly messages = inject(Messages);

  GoPreviousYear(): Promise<void> {
    return this.change(this.masters.GoPreviousYear());
  }

  GoNextYear(): Promise<void> {
    return this.change(this.masters.GoNextYear());
  }

  /** The server answers with the company's record of the other year. */
  private async change(call: Call): Promise<void> {
    // The home page may still be loading the record of the year that is left behind.
    const company = await this.ask(call, { turn: this.session });
    if (!company) return;
    this.session.SetCompanyVariables(company);
    const { YearFrom, YearTo } = company;
    await this.messages.alert(`Current Financial Year is : ${dashedDay(YearFrom)} to ${dashedDay(YearTo)}`, 'info');
  }
}
