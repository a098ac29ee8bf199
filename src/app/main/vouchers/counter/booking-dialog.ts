import block from '@material-design-icons/svg/filled/block.svg';
import closed from '@material-design-icons/svg/filled/expand_more.svg';
import opened from '@material-design-icons/svg/filled/expand_less.svg';
import { Component, inject, signal } from '@angular/core';
import { Ask } from '../../../core/ask.ts';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { RptDTO } from '../../../core/records/report.ts';
import { thisDay, thisMoment } from '../../../core/this-day.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { dashedDay, toDate } from '../../../kit/dates.ts';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import { addIcons, Icon } from '../../../kit/icon.ts';
import { Tabs } from '../../../kit/page/tabs.ts';
import type { Booking, BookingQuestion } from '../engine/questions.ts';

addIcons({ block, closed, opened });

interface Day {
  SDate: string;
  UserScheduleList: Data[];
}

/** Books an hour of somebody for a product: first the person, then a free slot of this week or one of the next. */
@Component({
  selector: 'app-appointment-popup',
  imports: [Icon, Tabs],
  templateUrl: './booking-dialog.html',
  styleUrl: './booking-dialog.css',
})
export class AppointmentPopupDialog {
  private readonly dialog = inject<DialogHandle<BookingQuestion, Booking>>(DIALOG);
  private readonly ask = inject(Ask);
  private readonly service = inject(VoucherService);
  protected readonly people = this.dialog.data.people;
  protected readonly sellsGoods = this.dialog.data.sellsGoods;
  protected readonly person = signal<Data | undefined>(undefined);
  /** The tabs of the weeks that can be booked. */
  protected readonly weeks = [0, 1, 2, 3].map(captionOf);
  protected readonly week = signal(this.weeks[0]);
  protected readonly ScheduleList = signal<readonly Day[]>([]);
  /** The days whose slots are shown. */
  protected readonly open = signal<readonly string[]>([]);
  protected readonly isOn = isOn;

  constructor() {
    const before = this.people.find(({ UserID }) => UserID === this.dialog.data.UserID);
    if (before) void this.ShowUserSchedule(before);
  }

  protected async ShowUserSchedule(person: Data): Promise<void> {
    this.person.set(person);
    await this.load(person);
  }

  protected async showWeek(week: string): Promise<void> {
    this.week.set(week);
    const person = this.person();
    if (person) await this.load(person);
  }

  private async load(person: Data): Promise<void> {
    this.ScheduleList.set([]);
    this.open.set([]);
    const week = this.weeks.indexOf(this.week());
    const asked = {
      ...RptDTO(),
      FromDate: week ? beginOf(week) : thisMoment(),
      ToDate: endOf(week),
      UserIDs: String(person.UserID),
      ProductIDs: String(this.dialog.data.ProductID),
      VouIDs: String(this.dialog.data.VouID || ''),
    };
    const reply = await this.ask(this.service.GetUserSchedule(asked), { cover: false, latest: 'schedule' });
    // Nothing comes back for somebody who was touched before the last one.
    if (!reply) return;
    const slots: Data[] = reply.UserScheduleList ?? [];
    const days = Map.groupBy(slots, ({ SDate }) => String(SDate));
    this.ScheduleList.set([...days].map(([SDate, UserScheduleList]) => ({ SDate, UserScheduleList })));
  }

  protected toggle({ SDate }: Day): void {
    this.open.update((days) => (days.includes(SDate) ? days.filter((day) => day !== SDate) : [...days, SDate]));
  }

  protected DateFix(slot: Data): void {
    const time = timeOf(slot);
    if (time && !this.isTaken(slot)) this.dialog.proceed({ UserID: this.person()!.UserID, time });
  }

  /** Booked by a saved voucher, or in this one. */
  protected isTaken(slot: Data): boolean {
    const time = timeOf(slot);
    const isOwn = ({ SalesPersonUserID, DeliveryDateTime }: Data) =>
      SalesPersonUserID === this.person()?.UserID && DeliveryDateTime === time;
    return isOn(slot.IsUsed) || this.dialog.data.rows.some(isOwn);
  }

  protected dayOf({ SDate }: Day): string {
    const day = dashedDay(SDate);
    return day.slice(0, 6) + day.slice(8);
  }

  protected weekdayOf({ SDate }: Day): string {
    return toDate(SDate)?.toLocaleDateString('en', { weekday: 'short' }) ?? '';
  }
}

/** The last day of this week or, counted from it, a later one: the coming Sunday. On a Sunday it is the next one. */
function endOf(week: number): Date {
  const end = thisDay();
  end.setDate(end.getDate() + 7 - end.getDay() + 7 * week);
  return end;
}

/** The Monday with which a later week begins. */
function beginOf(week: number): Date {
  const begin = endOf(week - 1);
  begin.setDate(begin.getDate() + 1);
  return begin;
}

/** How the tab of a week is called; the later ones by their Monday, such as "From 11-01". */
const captionOf = (week: number): string =>
  ['This Week', 'Next Week'][week] ?? `From ${dashedDay(beginOf(week)).slice(0, 5)}`;

/** When a slot begins, by the shop's clock whatever this device's says; undefined when it does not say so. */
function timeOf({ SDate, TSStart }: Data): string | undefined {
  const time = /^\d\d?:\d\d:\d\d/.exec(String(TSStart))?.[0].padStart(8, '0');
  return time && toDate(SDate) ? `${String(SDate).slice(0, 10)}T${time}` : undefined;
}
