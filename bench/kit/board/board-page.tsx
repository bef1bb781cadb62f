/*
 * Draws the board's grid with made-up cards and puts the functions that the benchmarks call on the
 * global `listPage`. The rows, the batches and the scrolling box come from `createListPage`, which
 * is given `rowAt` to make a row and `draw` to show the rows. The functions here add what is
 * particular to a board: saving a card, dragging the sidebar and measuring how far cards jump.
 * They work on the one list and root of the page, so they must run one after another.
 */
import '@velmora/ui/theme.css';
import { BoardGrid } from '@velmora/app-board/grid/board-grid';
import { customDataRowShape, type CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { loadedRead } from '@velmora/core/async/read';
import { tableViewShapes } from '@velmora/core/table-view/table-view';
import { Page } from '@velmora/test-kit/examples/field-inputs';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import * as v from 'valibot';
import { frames } from '../frames';
import { createListPage } from '../list-page';

export type BoardPage = typeof listPage;

const WORDS = '退潮之後的兩個小時，能看見的比一整年的水族館還多。';
const VIEW = v.parse(tableViewShapes.board, { id: 'picks', name: '選書', custom_table_id: 'books' });

const line = (text: string) => ({ type: 'paragraph', content: [{ type: 'text', text }] });
/**
 * Row 8 has its first two items checked, as 8 % 3 is 2.
 */
const tasksOf = (at: number) => ({
  type: 'taskList',
  content: [0, 1, 2].map((item) => ({
    type: 'taskItem',
    attrs: { checked: item < at % 3 },
    content: [line(`第 ${item + 1} 件事`)],
  })),
});
/**
 * The bodies differ in length, so the cards differ in height, but a row's number always gives the
 * same body. Row 5 has 25 % 7 = 4 paragraphs, with the words 3, 1, 2 and 3 times. Row 7 has none,
 * and no task list either, so its body is empty.
 */
const bodyOf = (at: number) => ({
  type: 'doc',
  content: [
    ...Array.from({ length: (at * 5) % 7 }, (_, place) => line(WORDS.repeat(1 + ((at + place) % 3)))),
    ...(at % 4 === 0 ? [tasksOf(at)] : []),
  ],
});
/**
 * The key in `board_titles` is the id of VIEW. The schema parses each row, so a row that no longer
 * fits its shape fails here and not in the grid.
 */
const rowAt = (at: number): CustomDataRow =>
  v.parse(customDataRowShape, {
    id: `row${at}`,
    custom_table_id: 'books',
    content: bodyOf(at),
    my_role: at % 5 === 0 ? 'editor' : 'owner',
    is_shared: at % 3 === 0,
    owner: { id: 'lin', name: '林怡君' },
    board_titles: { picks: `第 ${at} 張：${WORDS.slice(0, at % 20)}` },
  });

const ignore = () => {};
const done = () => Promise.resolve();
const SETTINGS = {
  view: 'rows',
  views: [VIEW],
  tables: [],
  browseMode: { previewContent: true, autoHeight: true },
  read: loadedRead(null),
  offline: false,
  tail: 'ended',
  onMore: ignore,
  onRetry: ignore,
  onOpen: ignore,
  actions: {
    togglePin: done,
    archive: done,
    unarchive: done,
    trash: done,
    restore: done,
    forceDelete: done,
  },
} as const;

const root = createRoot(document.getElementById('board')!);
/**
 * With flushSync the cards are in the DOM when this returns, so a caller can measure or scroll at
 * once.
 */
const draw = (rows: CustomDataRow[]) =>
  flushSync(() =>
    root.render(
      <Page>
        <div className="flex min-h-0 flex-1">
          <div id="sidebar" className="shrink-0" />
          <div id="box" className="min-h-0 flex-1 overflow-auto p-4">
            <BoardGrid rows={rows} {...SETTINGS} />
          </div>
        </div>
      </Page>,
    ),
  );

/** The cards in the window, each with its position. */
function cardsInView(): Map<string, DOMRect> {
  const places = [...document.querySelectorAll<HTMLElement>('[data-card]')].map(
    (card) => [card.dataset.card!, card.getBoundingClientRect()] as const,
  );
  // A card that is partly in the window counts too.
  return new Map(places.filter(([, { top, bottom }]) => bottom > 0 && top < innerHeight));
}

const list = createListPage({ rowAt, draw });
const { rows, show, box } = list;

const listPage = {
  ...list,
  /** Changes a card in view several times, as if the site had sent new rows, and draws the original row at the end. */
  async save(count: number) {
    // The point has to lie on a card: 300 pixels from the left, halfway down the window.
    const shown = document.elementFromPoint(300, innerHeight / 2)!.closest('[data-row-id]');
    const place = rows().findIndex(({ id }) => id === (shown as HTMLElement).dataset.rowId);
    for (let at = 0; at < count; at++) {
      // The row keeps its id, so it is the same card with other content. Steps of 7 leave the
      // number of paragraphs as it was, while their lengths can change: for place 10 the first
      // change has the body of row 17, one paragraph with the words three times instead of twice.
      show(rows().with(place, { ...rowAt(place + 7 * (at + 1)), id: `row${place}` }));
      await frames(1);
    }
    show(rows().with(place, rowAt(place)));
    await frames(2);
  },
  async dragSidebar(count: number) {
    const { style } = document.getElementById('sidebar')!;
    for (let at = 0; at < count; at++) {
      style.width = `${at * 9}px`;
      await frames(1);
    }
    // Takes the width back, so that the next measurement starts with the same layout.
    style.width = '';
    await frames(2);
  },

  // Replaces the function of the same name from `list`, which it calls first: the scroll has to
  // come after the batches are prepared.
  async prepareBatches(count: number) {
    await list.prepareBatches(count);
    // The next batch is loaded when a person has scrolled to the end.
    box().scrollTop = box().scrollHeight;
    await frames(5);
  },
  /** Adds a batch, and returns how far the card that moved most has moved. */
  async measureJump() {
    await this.prepareBatches(1);
    const before = cardsInView();
    await list.addBatches();
    const now = cardsInView();
    const moves = [...before].map(([key, { left, top }]) => {
      // A card that is no longer in view counts as moved infinitely far, so losing one can't pass
      // for a small jump.
      const { left: x, top: y } = now.get(key) ?? { left: Infinity, top: Infinity };
      return Math.max(Math.abs(x - left), Math.abs(y - top));
    });
    return Math.max(...moves);
  },
};
Object.assign(globalThis, { listPage });
