import { frames } from './frames';

export interface ListPageParts<Row> {
  rowAt(at: number): Row;
  /** Draws the list before it returns. It scrolls in the element `#box`. */
  draw(rows: Row[]): void;
}

/** What `benchLongList` does in the page of a list. Each function leaves the page as it was before. */
export function createListPage<Row>({ rowAt, draw }: ListPageParts<Row>) {
  let rows: Row[] = [];
  let batches: Row[][] = [];
  const rowsFrom = (start: number, count: number) =>
    Array.from({ length: count }, (_, at) => rowAt(start + at));
  const box = () => document.getElementById('box')!;
  const show = (next: Row[]) => {
    rows = next;
    draw(rows);
  };

  return {
    rows: () => rows,
    show,
    box,
    async open(count: number) {
      show(rowsFrom(0, count));
      await frames(3);
      box().scrollTop = Math.min(1500, box().scrollHeight / 3);
      await frames(5);
    },
    nodes: () => document.querySelectorAll('*').length,

    /** Scrolls down and up again, as fast as with a mouse wheel. */
    async scroll(count: number) {
      for (let at = 0; at < count; at++) {
        box().scrollTop += at < count / 2 ? 80 : -80;
        await frames(1);
      }
    },
    async prepareBatches(count: number) {
      batches = Array.from({ length: count }, (_, at) => rowsFrom(rows.length + at * 100, 100));
    },
    async land() {
      for (const batch of batches) {
        show([...rows, ...batch]);
        await frames(2);
      }
    },
  };
}
