/*
 * Plants a shop's calendar in the practice site, with dates counted from the site's own today so
 * that it looks current whenever it is opened. The seed makes one table with a range field and a
 * kind, fills it with rows, and puts a calendar view on it that is coloured by the kind. The
 * feature joins this seed to the calendar's routes.
 */
import { dayKeyOf, dayNumberIn } from '@velmora/core/calendar/zone-days';
import { defineFeature, type Seed } from '../../kit/feature';
import type { NewRow } from '../custom-data/custom-data-service';
import { SEEDED_PROJECTS } from '../people/seeded-projects';
import { calendarRoutes } from './calendar-routes';

/**
 * The weeks around today: whole days, hours, a range over two weeks, a day with more events than fit, and rows without
 * a date.
 */
const calendarSeed: Seed = {
  needs: ['customData'],
  plant(site) {
    const { customData } = site.services;
    // Today is the day in Taipei, which can already be tomorrow's date in UTC.
    const today = dayNumberIn(new Date(site.time()), 'Asia/Taipei');
    // Turns a day offset and a Taipei clock time into a UTC moment. For example, at(6, '00:30') is
    // 16:30 UTC on the fifth day from today.
    const at = (days: number, time = '00:00') =>
      new Date(`${dayKeyOf(today + days)}T${time}:00+08:00`).toISOString();
    // Without a start the 時間 value is left out altogether, which makes the row undated. A start
    // without an end keeps end as null, as for 結帳 at 21:00.
    const row = (title: string, kind: string, start: string | null, end: string | null = null): NewRow => ({
      title,
      values: { 種類: kind, ...(start && { 時間: { start, end } }) },
    });

    const { tableId, fieldIds } = customData.makeTable({
      name: '店務',
      projectId: SEEDED_PROJECTS.harbour,
      fields: {
        時間: { type: 'datetime', datetime_mode: 'range' },
        種類: {
          type: 'select',
          choices: { 值班: 'blue', 進貨: 'green', 活動: 'orange', 休假: 'pink', 會議: 'purple' },
        },
      },
      rows: [
        row('夏季書展', '活動', at(-4), at(9)),
        row('阿哲休假', '休假', at(1), at(3)),
        row('盤點日', '值班', at(-7)),
        row('夜間講座：海的聲音', '活動', at(5, '22:00'), at(6, '00:30')),
        row('店務會議', '會議', at(-1, '10:00'), at(-1, '11:30')),
        row('店務會議', '會議', at(6, '10:00'), at(6, '11:30')),
        row('浪花文化送書', '進貨', at(0, '09:30'), at(0, '10:00')),
        row('小島書房送書', '進貨', at(0, '10:15'), at(0, '10:45')),
        row('早班：吳思穎', '值班', at(0, '10:00'), at(0, '15:00')),
        row('櫥窗換季', '活動', at(0, '13:00'), at(0, '14:00')),
        row('和出版社通電話，談秋天的簽書會與寄賣條件', '會議', at(0, '14:30'), at(0, '15:00')),
        row('晚班：林怡君', '值班', at(0, '15:00'), at(0, '21:00')),
        row('讀詩之夜', '活動', at(0, '19:00'), at(0, '20:30')),
        row('結帳', '值班', at(0, '21:00')),
        row('水電檢修', '值班', at(20, '08:30'), at(20, '12:00')),
        row('冬季進貨會議', '會議', at(34, '14:00'), at(34, '16:00')),
        row('訂中秋禮盒', '進貨', null),
        row('找人修冷氣', '值班', null),
        row('和學校談借場地', '活動', null),
      ],
    });
    // The zeros only satisfy the type of a lookup by name, since both fields were made just above.
    const { 時間: time = 0, 種類: kind = 0 } = fieldIds;
    customData.makeView({
      kind: 'calendar',
      tableId,
      name: '店務',
      settings: { calendar_field_id: time, calendar_color_field_id: kind, calendar_title_picks: ['title'] },
    });
  },
};

/** The events and the undated rows of the 行事曆, both made of the rows of tables. */
export default defineFeature({ routes: calendarRoutes, seeds: { calendar: calendarSeed } });
