/*
 * Drags cards in a rendered two-part list with a real mouse and compares the resulting order with
 * a short text notation. `itemsOf` turns such a text into items, `List` owns them as state, and
 * `order` reads the page back into the same notation. `drag` leaves the card in the air, so that a
 * test can look at the drop marks before it releases the mouse. Each step starts from the order
 * that the previous one left.
 */
import type { CardListLayout } from '@velmora/core/custom-table/field-layout/card-list-layout';
import { plainLayout } from '@velmora/core/custom-table/field-layout/card-list-layout';
import { DIVIDER_KEY } from '@velmora/core/custom-table/field-layout/divider-key';
import { movedItems } from '@velmora/core/drag/drag-list';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { pickUp } from '@velmora/test-kit/mouse';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { TwoPartCardList } from './two-part-card-list';
import type { ListedCard, ListItem } from './two-part-item';

/** Reads a list such as `甲 乙 | 丙`. The cards after the bar are hidden. */
const itemsOf = (text: string) =>
  text
    .split(' ')
    .map((name): ListItem =>
      name === '|' ? { kind: 'divider', key: DIVIDER_KEY } : { kind: 'card', key: name, name },
    );

/**
 * Plays the owner of the list, which has to apply each move itself. If `movedItems` returns
 * nothing for a move, the items stay as they were. 甲 is the one card that may not be dragged.
 */
function List({ start, layout }: { start: string; layout?: CardListLayout<unknown> }) {
  const [items, setItems] = useState(() => itemsOf(start));
  return (
    <TwoPartCardList<ListedCard>
      items={items}
      layout={layout}
      canDrag={(key) => key !== '甲'}
      onMove={(from, to) => setItems((before) => movedItems(before, from, to) ?? before)}
      renderControls={({ name }) => <button type="button">隱藏 {name}</button>}
      testPrefix="list"
      hooks="entry"
      data-test="cards"
    />
  );
}

/** Returns the list in the notation of `itemsOf`. */
const order = () =>
  [...document.querySelectorAll<HTMLElement>('[data-test=list-card], [data-test=list-divider]')]
    .map(({ dataset }) => dataset.key ?? '|')
    .join(' ');
const find = (selector: string) => document.querySelector(selector)!;
const card = (key: string) => find(`[data-key="${key}"]`);
const gripOf = (key: string) => card(key).querySelector('[data-test=entry-grip]')!;

/**
 * `down` is a fraction of the target's height: 0.1 is near its top, 0.9 near its bottom, and more
 * than 1 lies below it. The caller must release the returned mouse hold.
 */
async function drag(key: string, target: Element, down: number) {
  const held = await pickUp(gripOf(key));
  await held.moveTo(target);
  await held.moveTo(target, down);
  return held;
}

test('a card is hidden and shown by dragging it across the divider', async () => {
  await render(<List start="甲 乙 | 丙" />);
  const divider = () => find('[data-test=list-divider]');
  expect(gripOf('甲').getAttribute('draggable')).toBe('false');

  // The lower half of the divider means the gap after it. The divider has index 2 in `甲 乙 | 丙`, so
  // 乙 goes to gap 3 and becomes the first hidden card.
  const hiding = await drag('乙', divider(), 0.9);
  // The card would be dropped before the first hidden one, which shows the mark.
  await expect.poll(() => card('丙').querySelector('[data-side=top]')).not.toBeNull();
  await hiding.release();
  await expect.poll(order).toBe('甲 | 乙 丙');
  // The upper half of the divider is the gap before it, so 丙 becomes the last shown card.
  await (await drag('丙', divider(), 0.1)).release();
  await expect.poll(order).toBe('甲 丙 | 乙');
  // 甲 cannot be dragged itself, but other cards can still be dropped before it.
  await (await drag('乙', card('甲'), 0.1)).release();
  await expect.poll(order).toBe('乙 甲 丙 |');

  // With no hidden card left, the text for the empty part takes the drop. The divider is then the
  // last item, so it shows the mark on its lower side.
  const last = await drag('乙', find('[data-test=list-empty]'), 0.6);
  await expect.poll(() => divider().querySelector('[data-side=bottom]')).not.toBeNull();
  await last.release();
  await expect.poll(order).toBe('甲 丙 | 乙');
  await expect.element(page.getByText('沒有隱藏的欄位。')).not.toBeInTheDocument();
  await expectAccessible();
});

// Both cases make the same movement and differ only in `takesDropsInGaps`. Without it, the list
// element has no drag handlers, so a release between two cards moves nothing.
test.each([
  { takesDropsInGaps: false, after: '甲 乙 丙 |' },
  { takesDropsInGaps: true, after: '甲 丙 乙 |' },
])('a drop in the gap between two cards only counts if the layout allows it: $after', async (layout) => {
  // The wide spacing makes room for the mouse to be between two cards without touching either.
  await render(<List start="甲 乙 丙 |" layout={{ ...plainLayout(), listClass: 'space-y-10', ...layout }} />);
  const held = await drag('乙', card('丙'), 0.9);
  // 1.3 times the height of 丙 is below that card, in the gap before the divider.
  await held.moveTo(card('丙'), 1.3);
  await held.moveTo(card('丙'), 1.4);
  await held.release();
  await expect.poll(order).toBe(layout.after);
});
