import { nextFrames } from '@velmora/test-kit/next-frames';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { ListEnd } from './list-end';

/** Reads two rows at a time into an element in which eight are visible. */
function List({ most }: { most: number }) {
  const [rows, setRows] = useState(2);
  return (
    <div style={{ height: 160, overflow: 'auto' }}>
      {Array.from({ length: rows }, (_, row) => (
        <p key={row} style={{ height: 20 }}>
          {row}
        </p>
      ))}
      {rows < most && <ListEnd batchKey={rows} onReached={() => setRows(rows + 2)} />}
    </div>
  );
}

test('a list is read until it is longer than the visible part, and again when it is scrolled', async () => {
  const { container } = await render(<List most={100} />);
  const list = container.firstElementChild!;
  const readsUpTo = async (rows: number) => {
    await expect.poll(() => list.childElementCount - 1).toBe(rows);
    await nextFrames();
    expect(list.childElementCount - 1).toBe(rows);
  };
  // Eight rows are visible, and ten more are within the 200 pixels below.
  await readsUpTo(20);
  list.scrollTo(0, 100);
  await readsUpTo(24);
});
