/*
 * Drags sections of a sidebar, and the rows inside them, in a browser and compares the drawn order
 * with the one in localStorage. `openSidebar` makes one section from each character of a string,
 * so that an order can be written and compared as a short word. Whole drags go through
 * `userEvent`, while `send` dispatches single events for the tests that look at a drag before it
 * ends. Storage is emptied before each test, because the order and the folded groups would
 * otherwise carry over.
 */
import { useDragList } from '@velmora/ui/drag/use-drag-list';
import type { ReactNode } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SidebarFoldGroup } from './sidebar-fold-group';
import { SortableSidebarSections } from './sortable-sidebar-sections';

beforeEach(() => localStorage.clear());

const ORDER_KEY = 'test:sectionOrder';
const keptOrder = () => JSON.parse(localStorage.getItem(ORDER_KEY) ?? 'null') as unknown;

/** Rows that can be dragged themselves, like the pages of a tree. */
function Rows({
  of,
  onDrop,
  heard,
}: {
  of: string;
  onDrop: (from: number, to: number) => void;
  heard: () => void;
}) {
  const list = useDragList({ onDrop: (from, to) => onDrop(from, to) }, ['甲', '乙']);
  return ['甲', '乙'].map((row, index) => (
    <p
      key={row}
      draggable
      style={{ height: 30 }}
      onDragStart={(event) => list.start(event, index)}
      onDragOver={(event) => {
        // Counted before the list handles the event, so that even a drag which the list ignores
        // would be noticed.
        heard();
        list.over(event, index);
      }}
      onDrop={list.drop}
    >
      {of}
      {row}
    </p>
  ));
}

async function openSidebar(keys: string) {
  const rowDropped = vi.fn();
  const rowHeard = vi.fn();
  const column = (shown: string) => (
    <SortableSidebarSections
      storageKey={ORDER_KEY}
      className="flex w-60 flex-col gap-2"
      sections={[...shown].map((key) => ({
        key,
        // The section 空 renders nothing, but its box is still in the document, so `drawn` lists it
        // too.
        render: (grip: ReactNode) =>
          key === '空' ? null : (
            <SidebarFoldGroup title={key} count={2} storageKey={`test:${key}`} grip={grip}>
              <Rows of={key} onDrop={rowDropped} heard={rowHeard} />
            </SidebarFoldGroup>
          ),
      }))}
    />
  );
  const screen = await render(column(keys));
  const boxes = () => [...screen.container.querySelectorAll<HTMLElement>('[data-test=sidebar-section]')];
  const box = (key: string) => boxes().find((each) => each.dataset.sectionKey === key)!;
  return {
    screen,
    rowDropped,
    rowHeard,
    box,
    drawn: () =>
      boxes()
        .map((each) => each.dataset.sectionKey)
        .join(''),
    show: (next: string) => screen.rerender(column(next)),
    dragTo: (key: string, over: string, y: number) =>
      userEvent.dragAndDrop(box(key).querySelector('[data-test=section-grip]')!, box(over), {
        targetPosition: { x: 100, y },
      }),
  };
}

test('a section that is dragged over the rows of another is dropped beside it, and the rows ignore the drag', async () => {
  const { drawn, dragTo, rowHeard, rowDropped, box, screen } = await openSidebar('最近私人');
  expect([drawn(), keptOrder()]).toEqual(['最近私人', null]);
  await screen.getByRole('button', { name: '最' }).click();
  expect(box('最').textContent).not.toContain('最甲');

  // A section is a header and two rows of 30 px, so 80 px down is near the lower edge of 私, and 最
  // lands below it.
  await dragTo('最', '私', 80);
  await expect.poll(drawn).toBe('近私最人');
  expect(keptOrder()).toEqual(['近', '私', '最', '人']);
  // The section is still folded at its new position.
  expect(box('最').textContent).not.toContain('最甲');
  expect(rowHeard).not.toHaveBeenCalled();

  // A section that is dropped on itself or directly below itself does not move, so no order is stored.
  localStorage.removeItem(ORDER_KEY);
  await dragTo('私', '私', 80);
  // 2 px down is the upper edge of 最, which already follows 私.
  await dragTo('私', '最', 2);
  expect(keptOrder()).toBeNull();

  // Dragging a row still works.
  await userEvent.dragAndDrop(screen.getByText('近甲'), screen.getByText('近乙'), {
    targetPosition: { x: 50, y: 25 },
  });
  // The second number is a gap between rows, not a row: 25 of 30 px down in row 1 means the gap
  // below it, which is 2.
  expect(rowDropped).toHaveBeenCalledExactlyOnceWith(0, 2);
  expect(drawn()).toBe('近私最人');
});

/**
 * The events must bubble, because React listens at its root. The default `clientY` is far below
 * the boxes, so the pointer counts as being at their lower edge.
 */
const send = (type: string, to: Element, clientY = 10_000) =>
  to.dispatchEvent(
    new DragEvent(type, { bubbles: true, cancelable: true, clientY, dataTransfer: new DataTransfer() }),
  );

test('a section that appears again has its old position, and one without content takes no room', async () => {
  // 分 is stored but not shown, and 空 is shown but not stored.
  localStorage.setItem(ORDER_KEY, '["甲","分","乙","丙"]');
  const { drawn, dragTo, show, box } = await openSidebar('甲乙空丙');
  expect(drawn()).toBe('甲乙空丙');
  // The column's `gap-2` is 8 px. If the empty box between 乙 and 丙 were laid out as well, there
  // would be two gaps, 16 px.
  const gap = () => box('丙').offsetTop - box('乙').offsetTop - box('乙').offsetHeight;
  expect(gap()).toBe(8);
  send('dragstart', box('甲').querySelector('[data-test=section-grip]')!);
  send('dragover', box('乙'), box('乙').getBoundingClientRect().bottom);
  await expect.poll(() => box('乙').querySelector('[data-side=bottom]')).not.toBeNull();
  // The marker at the lower edge of 乙 must not push 丙 down.
  expect(gap()).toBe(8);
  send('dragend', box('甲').querySelector('[data-test=section-grip]')!);
  await dragTo('丙', '甲', 2);
  await expect.poll(drawn).toBe('丙甲乙空');
  // 分 is passed last, but returns between 甲 and 乙. For this, the order stored by the drag of 丙
  // must still contain 分, although it was not shown then.
  await show('甲乙丙分');
  expect(drawn()).toBe('丙甲分乙');
});

test('a change of the sections ends a running drag', async () => {
  const { box, show, drawn } = await openSidebar('甲乙丙');
  send('dragstart', box('甲').querySelector('[data-test=section-grip]')!);
  send('dragover', box('丙'));
  await expect.poll(() => box('丙').querySelector('[data-test=drop-marker]')).not.toBeNull();
  expect(getComputedStyle(box('甲')).opacity).toBe('0.4');
  // This removes the dragged section itself, so its grip can no longer report a `dragend` that
  // would clear the marker.
  await show('乙丙');
  expect(box('丙').querySelector('[data-test=drop-marker]')).toBeNull();
  // If the drag were still running, this drop would store an order.
  send('drop', box('丙'));
  expect([drawn(), keptOrder()]).toEqual(['乙丙', null]);
});

test('a group shows its count and its rows or its empty state, and the device remembers whether it is folded', async () => {
  const screen = await render(
    <>
      <SidebarFoldGroup title="專案" count={1} storageKey="test:a" defaultCollapsed data-test="group">
        一列
      </SidebarFoldGroup>
      <SidebarFoldGroup title="私人" count={0} storageKey="test:b" />
    </>,
  );
  const project = screen.getByRole('button', { name: '專案' });
  // The folded group shows its count without its row. The open group with a count of 0 shows the
  // empty words and no number.
  expect(screen.container.textContent).toBe('專案1私人（沒有）');
  // Rendering with a default stores nothing. Only a click does.
  expect(localStorage).toHaveLength(0);
  await project.click();
  await expect.element(screen.getByText('一列')).toBeVisible();
  expect(localStorage.getItem('test:a')).toBe('0');
  await screen.getByRole('button', { name: '私人' }).click();
  expect(screen.container.textContent).toBe('專案1一列私人');
});
