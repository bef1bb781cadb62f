/*
 * Runs a seeded random sequence of edits, drags, dialogs, reopened apps and connection failures in
 * two windows that work on the same three rows. Each window keeps its own record of what was
 * entered last and compares it with the grid, board, calendar and open dialog directly after a
 * step, without waiting for a save. The windows edit separate fields, so neither can overwrite an
 * entry that the other expects. At the end the connection is restored, each window waits until
 * nothing is unsaved, and the record is compared with what the site has stored.
 */
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { toEventChange } from '@velmora/core/calendar/event-change';
import { newerCopy } from '@velmora/core/custom-data/row/row-age';
import { rowWith } from '@velmora/core/custom-data/row/row-patch';
import { groupTokenOf } from '@velmora/core/custom-table/row-grouping/group-token';
import { makeRowBox } from '@velmora/test-kit/custom-data/open-row-box';
import { testedViewPage } from '@velmora/test-kit/custom-data/tested-view-page';
import { seededNumbers } from '@velmora/test-kit/seeded-numbers';
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, onTestFinished, test } from 'vitest';
// This feature declares the type of the `customData` example data.
import type {} from '../../../../../practice-site/src/features/custom-data/feature';
import { createBoardStores } from '../../board/board-stores';
import { startBoard } from '../../board/page/board-live';
import { startCalendar } from '../../calendar/calendar-live';
import { createCalendarStores } from '../../calendar/calendar-stores';
import { createDatasetStores } from '../../dataset/dataset-stores';
import { startDataset } from '../../dataset/page/dataset-live';
import { drawnGroupsReader } from '../rows-list/drawn-groups';
import { groupsWith } from './shown-rows';
import { createUnsavedRows } from './unsaved-rows';

const STATES = ['未付', '已付', '退款'];
/**
 * Months count from 0, so 9 is October and day 0 is its first day. Day -1 rolls back to the last
 * day of September. Two o'clock UTC is ten in the morning in Taipei, so the date is the same in
 * both zones.
 */
const dayOf = (day: number) => new Date(Date.UTC(2026, 9, day + 1, 2)).toISOString();

test.each([1, 12, 15, 28])(
  'the grid, the board, the calendar and the dialog of a row always show what was entered last (seed %i)',
  async (seed) => {
    const { site } = await openSite({ seeds: ['customData'] });
    const { customData } = site.services;
    const select = { type: 'select', choices: { 未付: 'orange', 已付: 'green', 退款: 'blue' } } as const;
    const { tableId, fieldIds, rowIds } = customData.makeTable({
      name: '訂單',
      fields: Object.fromEntries(
        ['甲', '乙'].flatMap((own) => [
          [`${own}備註`, { type: 'string' }],
          [`${own}狀態`, select],
          [`${own}時間`, { type: 'datetime' }],
        ]),
      ),
      rows: Array.from({ length: 3 }, (_, at) => ({
        title: `訂單 ${at}`,
        values: {
          甲備註: '',
          乙備註: '',
          甲狀態: '未付',
          乙狀態: '未付',
          甲時間: dayOf(at),
          乙時間: dayOf(at),
        },
      })),
    });
    // Both windows and the main loop draw from this one sequence. An added or removed call
    // therefore changes all later choices of a seed.
    const random = seededNumbers(seed);
    const pick = <Item>(items: readonly Item[]) => items[random(items.length)]!;

    /** One of two people, with all three apps open. Each person changes fields of their own in the same rows. */
    async function openWindow(own: '甲' | '乙') {
      const { http } = await signInOn(site, 'lin');
      // The three apps and the dialog of a window share this store, which is how an entry in one
      // of them shows in the others before it is saved. The other window has its own.
      const unsaved = createUnsavedRows();
      const patches = () => unsaved.store.getState().patches;
      const [note, state, time] = ['備註', '狀態', '時間'].map((name) => fieldIds[own + name]!) as [
        number,
        number,
        number,
      ];
      // Fields store the id of an option, while the steps choose a state by its name.
      const optionIds = new Map(
        site.tables.customTables
          .get(tableId)!
          .fields.find(({ id }) => id === state)!
          .options!.map(({ id, name }) => [name, id]),
      );
      const partsOf = (kind: 'dataset' | 'board' | 'calendar') => ({
        ...testedViewPage(http, kind).parts,
        unsaved,
      });
      const viewOf = (kind: 'dataset' | 'board' | 'calendar', settings = {}) =>
        customData.makeView({ kind, tableId, name: own + kind, ...(kind !== 'dataset' && { settings }) });

      const datasetView = viewOf('dataset');
      const openGrid = async () => {
        const stores = createDatasetStores(partsOf('dataset'));
        onTestFinished(startDataset(stores));
        await stores.lists.ensureLoaded();
        await stores.pickedView.select(datasetView);
        return stores;
      };
      // The title is picked for the cards of this view, so `board_titles` must follow each change
      // of the title too.
      const boardView = viewOf('board', { board_title_picks: ['title'] });
      const openBoard = async () => {
        const stores = createBoardStores(partsOf('board'));
        onTestFinished(startBoard(stores));
        await stores.lists.ensureLoaded();
        stores.pick.getState().setViewFilter(boardView);
        stores.sort.setGrouping({ ...stores.sort.grouping(), field: String(state) });
        await expect.poll(() => stores.cards.store.getState().rows.length).toBe(rowIds.length);
        return stores;
      };
      const calendarView = viewOf('calendar', { calendar_field_id: time, calendar_title_picks: ['title'] });
      let events: CalendarEvent[] = [];
      const openCalendar = async () => {
        const stores = createCalendarStores({
          ...partsOf('calendar'),
          zone: 'Asia/Taipei',
          weekStart: 'monday',
        });
        onTestFinished(startCalendar(stores));
        await stores.lists.ensureLoaded();
        stores.pick.getState().setViewFilter(calendarView);
        const read = async () => {
          const answer = await stores.reads.feed(dayOf(-1), dayOf(29)).catch(() => null);
          // A failed read keeps the events that are there. The answer for a calendar that has
          // since been replaced by `comeBack` is dropped, or it would overwrite the events of the
          // new one.
          if (answer && stores === apps?.calendar) events = answer;
          return answer;
        };
        stores.reads.rereads.subscribe(() => void read());
        // During opening, `apps` does not contain these stores yet, so `read` does not keep the
        // answer itself and it is taken from the return value.
        events = (await read()) ?? [];
        return stores;
      };
      // Needs a value before the apps are opened, because `read` in `openCalendar` already looks
      // at it during the first opening.
      let apps: {
        grid: Awaited<ReturnType<typeof openGrid>>;
        board: Awaited<ReturnType<typeof openBoard>>;
        calendar: Awaited<ReturnType<typeof openCalendar>>;
      } | null = null;
      apps = { grid: await openGrid(), board: await openBoard(), calendar: await openCalendar() };

      let box:
        | (Awaited<ReturnType<typeof makeRowBox>> & { rowId: string; shown(): unknown[]; close(): void })
        | null = null;
      // The last sends of closed dialogs. Closing does not wait for them, so `end` has to.
      const closing: Promise<void>[] = [];
      const openBox = async (rowId: string) => {
        const opened = apps!.grid.rows.store.getState().rows.find(({ id }) => id === rowId)!;
        let held = opened;
        // The page's row box takes saved rows in the same way.
        const stop = unsaved.onSaved((fresh) => {
          // An answer can arrive after a newer one, so the two copies are compared instead of
          // simply taking the latest arrival.
          if (fresh.id === rowId) held = newerCopy(held, fresh);
        });
        // Computed on each call, so that a change made in one of the apps also reaches a dialog
        // that is already open.
        const row = () => rowWith(held, unsaved.store.getState().outsideDialogs.get(rowId));
        const made = await makeRowBox({
          http,
          tableId,
          row,
          unsaved,
          onUpdated(fresh) {
            held = fresh;
            unsaved.tellSaved(fresh);
          },
        });
        // What was typed but not yet sent comes before the value of the row. The title has a draft
        // of its own and is read separately.
        const valueOf = (id: number) =>
          made.modal.fields.store.getState().pending[id] ?? row().field_values[id];
        box = {
          ...made,
          rowId,
          shown: () => [
            made.modal.saves.title.store.getState().draft,
            valueOf(note),
            valueOf(state),
            valueOf(time),
          ],
          close() {
            // The sending starts before the dialog is dropped, and the steps go on meanwhile, so
            // the entries must stay visible in the apps during the request.
            const sent = made.modal.sendLastChanges();
            closing.push(sent);
            stop();
            box = null;
          },
        };
      };

      /** What was entered last, by row: the title (only by the first person), 備註, 狀態 and 時間. */
      const last = new Map(
        rowIds.map((id, at) => [id, [`訂單 ${at}`, '', optionIds.get('未付')!, dayOf(at)]]),
      );
      // The columns are 0 for the title, 1 for 備註, 2 for 狀態 and 3 for 時間. The steps call this
      // before they make the change, so the expectation is in place when the stores react.
      const enter = (rowId: string, column: number, value: string) => void (last.get(rowId)![column] = value);

      const shownBy = (rowId: string) => {
        const { grid, board, calendar } = apps!;
        // An empty 備註 may be missing from the row, so it is compared as an empty text. A row that
        // is not found gives undefined and fails the comparison.
        const valuesOf = (row: { title: string | null; field_values: Record<string, unknown> } | undefined) =>
          row && [row.title, row.field_values[note] ?? '', row.field_values[state], row.field_values[time]];
        const read = drawnGroupsReader();
        // The patches decide the column, so a dragged card counts as moved before the board has
        // read its groups again.
        const groups = groupsWith(read(board.groups.store.getState().groups), patches(), state);
        const column = groups.find(({ rows }) => rows.some(({ id }) => id === rowId));
        const card = column?.rows.find(({ id }) => id === rowId);
        const event = calendar.reads
          .withChanges(events)
          .find(({ extendedProps }) => extendedProps.rowId === rowId);
        const isOpen = box?.rowId === rowId;
        const dialog = isOpen ? box!.shown() : null;
        return {
          grid: valuesOf(
            grid.rows.store
              .getState()
              .rows.map(unsaved.shown)
              .find(({ id }) => id === rowId),
          ),
          card: valuesOf(card),
          cardTitle: card?.board_titles?.[boardView],
          column: column?.token,
          event: [event?.title, event?.start],
          ...(dialog && { dialog: dialog.map((value) => value ?? '') }),
        };
      };
      // Checks all rows at once and does not poll, so a value that is wrong even briefly after a
      // step fails the test.
      const expectSame = (step: string) => {
        for (const [rowId, values] of last) {
          const [title, , option, start] = values;
          const expected = {
            grid: values,
            card: values,
            cardTitle: title,
            column: groupTokenOf(option!),
            event: [title, start],
            ...(box?.rowId === rowId && { dialog: values }),
          };
          const shown = shownBy(rowId);
          // The title of the other person's rows comes with the reads of each app.
          if (own === '乙') for (const part of [shown, expected]) withoutTitles(part);
          // The name of the step is on both sides only so that a failure tells which step caused
          // it.
          expect({ step, ...shown }).toEqual({ step, ...expected });
        }
      };

      const steps: Record<string, () => unknown> = {
        cell() {
          const row = pick(apps!.grid.rows.store.getState().rows);
          const [column, value] = pick([
            [1, `格 ${random(999)}`],
            [3, dayOf(random(25))],
          ] as const);
          enter(row.id, column, value);
          // The field ids have no entry for the title, so the column is shifted by one: column 3
          // takes index 2, which is `time`.
          apps!.grid.cellSaves.cell(row, [note, state, time][column - 1]!, value);
        },
        title() {
          // The title is the one value that both people share. Only one of them changes it, so
          // that it is certain which entry was last.
          if (own === '乙') return;
          const row = pick(apps!.grid.rows.store.getState().rows);
          const value = `書 ${random(999)}`;
          enter(row.id, 0, value);
          apps!.grid.cellSaves.title(row, value);
        },
        drag() {
          const [rowId, name] = [pick(rowIds), pick(STATES)];
          const token = groupTokenOf(optionIds.get(name)!);
          // Asked before `enter`, because a move that the board does not accept must not change
          // what is expected.
          if (!apps!.board.groupMoves.accepts(rowId, token)) return;
          enter(rowId, 2, optionIds.get(name)!);
          void apps!.board.groupMoves.move(rowId, token);
        },
        event() {
          const event = pick(apps!.calendar.reads.withChanges(events));
          const start = dayOf(random(25));
          enter(event.extendedProps.rowId, 3, start);
          void apps!.calendar.eventMoves.move(toEventChange(event, { ...event, start })!);
        },
        async type() {
          // No dialog is opened while the connection is cut, but one that is already open still
          // takes entries.
          if (!box && isCut) return;
          if (!box) await openBox(pick(rowIds));
          const { rowId, modal } = box!;
          const value = `盒 ${random(999)}`;
          // The first person types a title or a 備註 with equal chance. The second one can only
          // reach the 備註 branch.
          if (own === '甲' && random(2)) {
            enter(rowId, 0, value);
            modal.saves.title.type(value);
          } else {
            enter(rowId, 1, value);
            modal.fields.change(note, value);
          }
        },
        send: () => void box?.modal.saves.flushEverything(),
        close: () => box?.close(),
        // Opens one app anew while the unsaved rows of the window are kept, so entries that the
        // site does not have yet must appear over the freshly read rows. It is skipped while the
        // connection is cut, because opening waits for reads.
        async comeBack() {
          if (isCut) return;
          const app = pick(['grid', 'board', 'calendar'] as const);
          apps = {
            ...apps!,
            ...(app === 'grid' && { grid: await openGrid() }),
            ...(app === 'board' && { board: await openBoard() }),
            ...(app === 'calendar' && { calendar: await openCalendar() }),
          };
        },
        reread: () => void apps!.board.cards.rereadLoaded(),
      };
      return {
        async step() {
          // A step that is not possible now is skipped without another pick, so not every round
          // changes something.
          const name = pick(Object.keys(steps));
          // While a dialog is open, the person cannot reach what is behind it.
          if (box && !['type', 'send', 'close', 'reread'].includes(name)) return;
          await steps[name]!();
          expectSame(name);
        },
        // The order matters: the dialog hands over its last entries, their requests finish, and
        // the patches run out. Only then can the site be expected to have everything.
        async end() {
          box?.close();
          await Promise.all(closing);
          await expect.poll(() => patches().size).toBe(0);
          expectSame('end');
          for (const [rowId, values] of last) {
            const { title, values: stored } = site.tables.customRows.get(rowId)!;
            // The site stores a list of values for each field, of which the first is compared. A
            // missing one counts as an empty text.
            const atSite = [title, ...[note, state, time].map((id) => stored[id]?.[0] ?? '')];
            // The second person leaves out the title, which the other window may have changed.
            expect(own === '甲' ? atSite : atSite.slice(1)).toEqual(own === '甲' ? values : values.slice(1));
          }
        },
      };
    }

    let isCut = false;
    let restore = () => {};
    const windows = [await openWindow('甲'), await openWindow('乙')];
    for (let step = 0; step < 120; step++) {
      // One round in ten switches the connection. `restore` undoes the current cut, or does
      // nothing if there is none, so it can be called in either case.
      if (random(10) === 0) {
        restore();
        isCut = !isCut;
        restore = isCut ? site.disturb({ cut: true }) : () => {};
      } else if (random(5) === 0) {
        // The next PATCH is delayed by 0 to 19 ms, and about half of these also lose their
        // response, so saves and rereads can overlap in different orders.
        site.disturb({
          method: 'PATCH',
          times: 1,
          lateMs: random(20),
          ...(random(2) && { loseResponse: true }),
        });
      }
      await pick(windows).step();
      // About one round in four waits for up to 14 ms, which lets timers and requests get ahead.
      // The other rounds follow at once, while saves are still under way.
      if (random(4) === 0) await new Promise((resolve) => setTimeout(resolve, random(15)));
    }
    // Has to come before `end`, which waits until nothing is unsaved and could not finish while
    // the connection is cut.
    restore();
    isCut = false;
    for (const window of windows) await window.end();
  },
);

/**
 * Drops the first entry of each list, so an event of title and start keeps only its start. `slice`
 * makes a new array, which matters because `grid`, `card` and `dialog` of the expected object are
 * the very array in `last`. Changing it in place would shift the columns for all later steps.
 */
const withoutTitles = (shown: Record<string, unknown>) => {
  for (const part of ['grid', 'card', 'event', 'dialog'])
    if (Array.isArray(shown[part])) shown[part] = (shown[part] as unknown[]).slice(1);
  delete shown.cardTitle;
};
