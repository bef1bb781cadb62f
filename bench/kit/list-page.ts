import { frames } from './frames';

export interface ListPageParts<Row> {
  rowAt(at: number): Row;
  /** Draws the list before it returns. It scrolls in the element `#box`. */
  draw(rows: Row[]): void;
}

/** The functions that `benchLongList` calls in the page of a list. */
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

    /**
     * Scrolls down and up again, as fast as with a mouse wheel. The list ends where it was, so that the next measurement
     * begins with the same rows.
     */
    async scroll(count: number) {
      for (let at = 0; at < count; at++) {
        box().scrollTop += at < count / 2 ? 80 : -80;
        await frames(1);
      }
    },
    /** Makes the rows that `addBatches` adds, so that their making is not measured. */
    async prepareBatches(count: number) {
      batches = Array.from({ length: count }, (_, at) => rowsFrom(rows.length + at * 100, 100));
    },
    /** Adds the prepared batches one after another, as if they had just been read. */
    async addBatches() {
      for (const batch of batches) {
        show([...rows, ...batch]);
        await frames(2);
      }
    },
  };
}
