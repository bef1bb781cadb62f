/*
 * Tests the stores and actions behind the sidebar without rendering it: collapsed rows, the drag
 * target, drops with a question, and restoring or deleting pages. Requests and questions are
 * answered by hand, so that a test can change something while one is still open.
 */
import { openHandTree } from '@velmora/test-kit/document/hand-tree';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test, vi } from 'vitest';
import { createOpenPageStore } from '../open-page/open-page-store';
import { createFoldedIdsStore } from './folded-ids-store';
import { createSidebarActions } from './sidebar-actions';
import { createSidebarDragStore } from './sidebar-drag-store';
import { createTreeDrop } from './tree-drop';

test('invalid values in the stored collapsed rows are ignored, and each change is stored while there is room', () => {
  const write = vi.fn();
  const storage = { read: () => '["a", 3, null, "b"]', write };
  const { toggle, unfold } = createFoldedIdsStore({ key: 'k', storage }).getState();
  // "open" is not in the stored list, so this writes nothing. The first write comes from unfolding
  // "a" and already lacks 3 and null.
  unfold('open');
  unfold('a');
  toggle('c');
  expect(write.mock.calls).toEqual([
    ['k', '["b"]'],
    ['k', '["b","c"]'],
  ]);
  // A full storage must not break the sidebar: the row still unfolds, although the device cannot
  // remember it.
  write.mockThrow(new DOMException('full', 'QuotaExceededError'));
  expect(() => unfold('b')).not.toThrow();
});

test('dragging over the same place again changes nothing', () => {
  const drag = createSidebarDragStore();
  const changed = vi.fn();
  drag.subscribe(changed);
  for (const place of ['after', 'after', 'inside'] as const)
    drag.getState().setDropTarget({ id: 'a', place });
  // Of three calls, the first sets a target, the second repeats it and is dropped, and the third
  // has another place.
  expect(changed).toHaveBeenCalledTimes(2);
});

test('a drop that must be confirmed uses the position that its target has when the person agrees, and only the last drop counts', async () => {
  const sent: unknown[] = [];
  const { drop, agree, refuse } = createTreeDrop(
    async (id, { parentId, position }) => void sent.push([id, parentId, position]),
  ).getState();
  // `asking` reads this variable on each call, so changing it later acts like another person
  // sorting the pages while the question is open.
  let place = { parentId: 'f', position: 0 };
  const asking = () => ({ ...place, asks: { title: '?', line: '' } });
  await drop('plain', () => ({ ...place, asks: null }));
  await drop('refused', asking);
  // Refusing drops the held page, so the `agree` after it finds nothing to send.
  refuse();
  await agree();
  await drop('first', asking);
  await drop('second', asking);
  place = { parentId: 'f', position: 1 };
  // The second drop has replaced the first. The first `agree` clears it before it sends, so the
  // other sends nothing, and "second" goes out once, with position 1 instead of 0.
  await Promise.all([agree(), agree()]);
  await drop('third', asking);
  // The parent is no longer the one in the question, so the place that was agreed to is sent: "f"
  // with position 1.
  place = { parentId: 'not asked about', position: 2 };
  await agree();
  expect(sent).toEqual([
    ['plain', 'f', 0],
    ['second', 'f', 1],
    ['third', 'f', 1],
  ]);
});

async function openActions() {
  const openPage = createOpenPageStore({ tree: (await openHandTree()).tree, writeAddress() {} });
  const writes = {
    unarchive: handCalls<[string], void>(),
    restore: handCalls<[string], void>(),
    forceDelete: handCalls<[string], void>(),
  };
  const ask = handCalls<[string], boolean>();
  const spies = { isMounted: vi.fn(() => true), onParentChanged: vi.fn() };
  const actions = createSidebarActions({ writes, openPage, askToConfirm: { ask }, ...spies });
  return { actions, writes, ask, now: openPage.getState, ...spies };
}

test('a restored page opens and is linked in its parent again; a refusal is only logged', async () => {
  const errors = watchConsoleErrors();
  const { actions, writes, now, onParentChanged } = await openActions();
  actions.bringBack({ id: 'a', parent_id: 'f' }, 'archived');
  actions.bringBack({ id: 'b', parent_id: 'f' }, 'trash');
  await writes.unarchive.at(0).answer();
  // The refused restore of "b" stops before its parent is told, so only "a" appears in the calls
  // below.
  await writes.restore.at(0).fail();
  await errors.expectError('a write of the sidebar failed');
  expect([now().selectedId, onParentChanged.mock.calls]).toEqual(['a', [['a', null, 'f']]]);
});

// The last value is the page that stays selected. Null stands for the one case in which the page
// is deleted.
test.each([
  [true, true, null],
  [false, true, 'a'],
  [true, false, 'a'],
])(
  'a page is only deleted for good if the person agrees (%s) while the sidebar is still shown (%s)',
  async (agrees, isShown, left) => {
    const { actions, writes, ask, now, isMounted } = await openActions();
    now().select('a');
    actions.forceDelete({ id: 'a', title: '' });
    expect(ask.at(0).args).toEqual(['永久刪除「Untitled」？此動作無法復原。']);
    // Changed only after the question has opened, to show that the sidebar is checked again once
    // the answer is there.
    isMounted.mockReturnValue(isShown);
    await ask.at(0).answer(agrees);
    // In the cases without a deletion there is no call to answer, hence the `?.`.
    await writes.forceDelete.calls[0]?.answer();
    expect([writes.forceDelete.calls.length, now().selectedId]).toEqual([left === null ? 1 : 0, left]);
  },
);
