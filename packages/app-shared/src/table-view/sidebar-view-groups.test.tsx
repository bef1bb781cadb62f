/*
 * Runs the sidebar's view groups in a real browser and checks grouping, picking, folding, dragging
 * and scrolling. `Boards` is a small page that holds the picked ids itself and gets its list and
 * its order saver from hooks, so a drag goes through to a save request. The helpers find groups,
 * names and rows by their `data-test` attributes, and `drag` drives the mouse from a row's grip to
 * another row.
 */
import { viewEndpoints } from '@velmora/core/table-view/view-endpoints';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { pickUp } from '@velmora/test-kit/mouse';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { ListedViews } from './listed-views';
import { SidebarViewGroups } from './sidebar-view-groups';
import { useViewOrderDrag } from './use-view-order-drag';

function Boards() {
  // Until the list is read, `list` is undefined and the groups get empty arrays, so the tests poll
  // for names before they act.
  const { data: list } = useViewList('board');
  const reorder = useViewOrderDrag('board');
  const [picked, setPicked] = useState<readonly string[]>([]);
  return (
    <main className="w-56 bg-surface-4 p-2">
      <SidebarViewGroups
        views={list?.data ?? []}
        projects={list?.projects ?? []}
        storagePrefix="board"
        activeIds={picked}
        canPickMany
        onSelect={(id) => setPicked([id])}
        onToggle={(id) =>
          setPicked(picked.includes(id) ? picked.filter((one) => one !== id) : [...picked, id])
        }
        onReorder={reorder}
      />
    </main>
  );
}

const group = (key: string) => document.querySelector(`[data-test-group="${key}"]`);
/**
 * An absent group gives an empty array, just as a folded one does.
 */
const namesIn = (key: string) =>
  [...(group(key)?.querySelectorAll('[data-test=table-row-name]') ?? [])].map(
    ({ textContent }) => textContent,
  );

const row = async (name: string) =>
  (await page.getByRole('button', { name, exact: true }).findElement()).closest('[data-test=table-row]')!;

/**
 * Drags the view `name` by its grip over the row of `target`. `down` tells how far down that row
 * the pointer ends: 0.1 is near its top, 0.9 near its bottom. Returns the text of the row that
 * carried the drop marker, or undefined if none did.
 */
async function drag(name: string, target: string, down: number) {
  const { moveTo, release } = await pickUp((await row(name)).querySelector('[data-test=view-grip]')!);
  await moveTo(await row(target), 0.5);
  await moveTo(await row(target), down);
  // Read before the release, because the marker only exists while a drag is going on.
  const marked = document.querySelector('[data-test=drop-marker]')?.closest('[data-test=table-row]');
  await release();
  return marked?.textContent;
}

test('of the views that the device has stored, no place says that it has none', async () => {
  const none = () => {};
  const project = { id: 'atrium', name: '中庭改造' };
  // One view in 中庭改造 and none in 港邊書店, so a full list would also show groups without views.
  const stored = {
    data: [{ id: 'picks', name: '選書', custom_table_id: 'books', project, reader_is_member: true }],
    projects: [project, { id: 'harbour', name: '港邊書店' }],
  };
  await openApp({
    app: (
      <main>
        <ListedViews kind="board" offline activeIds={[]} onSelect={none} onToggle={none} />
      </main>
    ),
    at: '/board',
    prepare: (site) =>
      site.disturb({
        path: viewEndpoints.board.list.path,
        answer: { body: { ...stored, from_device: true } },
      }),
  });
  // Without this wait, the check that the text is absent would also pass on a page that has not
  // drawn its list yet.
  await expect.element(page.getByTestId('table-row-name')).toBeVisible();
  expect(document.querySelectorAll('[data-test=table-group]')).toHaveLength(1);
  await expect.element(page.getByText('（沒有）')).not.toBeInTheDocument();
});

test('views can be picked, folded and dragged within their place', async () => {
  const { site } = await openApp({
    app: Boards,
    at: '/board',
    seed: ['customData'],
    async prepare({ services: { customData } }) {
      for (const name of ['甲', '乙', '丙']) await customData.makeTable({ name, views: ['board'] });
    },
  });
  // Counts the requests that saved an order, so that a drop without effect can be told from one
  // that was sent.
  const saves = async () => (await site.askedFor(viewEndpoints.board.saveOrder)).length;
  await expect.poll(() => namesIn('private')).toEqual(['甲', '乙', '丙']);
  // The lower end of the last row means the place after it, so 甲, 乙, 丙 becomes 乙, 丙, 甲.
  expect(await drag('甲', '丙', 0.9)).toContain('丙');
  await expect.poll(() => namesIn('private')).toEqual(['乙', '丙', '甲']);
  await expect.poll(saves).toBe(1);
  // 選書 is in another group, which has its own drag list. The marker stays on 乙 itself and the drop
  // moves nothing.
  expect(await drag('乙', '選書', 0.1)).toBe('乙');
  // The place before 丙 is where 乙 already stands. The marker shows, but the order does not change
  // and the count of saves stays at 1.
  expect(await drag('乙', '丙', 0.2)).toContain('丙');
  expect([namesIn('private'), await saves()]).toEqual([['乙', '丙', '甲'], 1]);

  const active = () =>
    [...document.querySelectorAll('[data-test=table-row-name][aria-current]')].map(
      ({ textContent }) => textContent,
    );
  await page.getByRole('button', { name: '丙' }).click();
  // The click on the name left only 丙 picked, and the checkbox adds 選書. The picked ids are then 丙,
  // 選書, but `active` reads the page from top to bottom and gives 選書 first.
  await page.getByRole('checkbox', { name: '選取選書' }).click();
  expect(active()).toEqual(['選書', '丙']);
  await page.getByRole('checkbox', { name: '選取丙' }).click();
  expect(active()).toEqual(['選書']);
  await expectAccessible();

  // Folding takes the rows out of the document and stores `1` under the group's own key.
  await page.getByRole('button', { name: '私人' }).click();
  expect([namesIn('private'), localStorage.getItem('board:tables:privateCollapsed')]).toEqual([[], '1']);
});

test('a long list stays where it is when the last of its visible picked views is unpicked', async () => {
  const names = Array.from({ length: 30 }, (_, at) => `第 ${at + 1} 架`);
  const app = () => (
    <nav aria-label="看板列表" className="h-60 overflow-y-auto">
      <Boards />
    </nav>
  );
  await openApp({
    app,
    at: '/board',
    seed: ['customData'],
    async prepare({ services: { customData } }) {
      // Each table is awaited before the next is made, so they are created in the order of their
      // names.
      for (const name of names) await customData.makeTable({ name, views: ['board'] });
    },
  });
  const box = (name: string) => page.getByRole('checkbox', { name: `選取${name}`, exact: true });
  await box('第 1 架').click();
  const nav = await page.getByRole('navigation', { name: '看板列表' }).findElement();
  nav.scrollTo(0, nav.scrollHeight);
  await box('第 30 架').click();
  await expect.element(box('第 30 架')).toBeChecked();
  // Read after the 30th view is checked, so that any scrolling caused by picking it is already
  // included. Unpicking it leaves only the first view picked, far above the visible part, and the
  // list must not jump up to it.
  const { scrollTop } = nav;
  await box('第 30 架').click();
  await expect.element(box('第 30 架')).not.toBeChecked();
  expect(nav.scrollTop).toBe(scrollTop);
});
