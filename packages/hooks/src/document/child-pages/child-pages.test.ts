/*
 * Tests how child pages and the links to them are kept in step: deleting or restoring a child when
 * its link goes or comes back, queueing the links that a parent has yet to add or remove, and
 * choosing the page to open after a copy, an archive or a delete. Small helpers build the real
 * objects around recorded callbacks. Requests are answered by hand and time is moved by hand, so a
 * test can act between a press and its answer.
 */
import { createPendingChildBlocks } from '@velmora/core/document/child-blocks/pending-child-blocks';
import { HttpError } from '@velmora/core/http/http-client';
import { createUnsavedWork } from '@velmora/core/workspace/unsaved-work';
import { atPress, recordOtherAction } from '@velmora/core/web/press/at-press';
import type { SlashContext } from '@velmora/editor/content-editor/slash-items';
import { pageRow } from '@velmora/test-kit/document/page-records';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { createBackgroundSender } from '../../live-body/background-sender';
import { createChildPages } from './child-pages';
import { createEditorFollowUps } from './editor-follow-ups';
import { createPageLinkQueueStore } from './page-link-queue-store';

/**
 * Opens the parent page `f`. With `takesEdits` false, the held place refuses the link, as a
 * read-only editor does. Ids put into `missing` vanish from the tree, which imitates a sync that
 * lags behind.
 */
function openParent(takesEdits = true) {
  const told: string[] = [];
  const missing = new Set<string>();
  let created = (_id: string) => {};
  const change = handCalls<[string, string], void>();
  const timers = createHandTimers();
  const children = createChildPages({
    pageId: 'f',
    // Of these rows only `mine` passes both conditions for a deletion: `theirs` is a child of `f`
    // but cannot be trashed, and `unrelated` is not a child of `f`.
    pages: () =>
      [
        pageRow('mine', { parent_id: 'f' }),
        pageRow('theirs', { parent_id: 'f', can_trash: false }),
        pageRow('unrelated'),
      ].filter(({ id }) => !missing.has(id)),
    openNewChild: (addLink) => void (created = addLink),
    deletePage: (id) => change('delete', id),
    restorePage: (id) => change('restore', id),
    backgroundSender: createBackgroundSender({
      unsavedWork: createUnsavedWork(),
      signOutHasBegun: () => false,
      timers,
    }),
    notify: (message) => void told.push(message),
    onFailedAfterClose: (message) => void told.push(`toast ${message}`),
    // `push` returns the new length, so an accepted link is recorded and gives true. When edits
    // are not taken, `&&` stops before the push, and nothing is recorded.
    holdLinkPlace: () => (id) => takesEdits && told.push(`link ${id}`) > 0,
    queueChildBlock: (parentId, id) => void told.push(`queue ${id} for ${parentId}`),
  });
  // `created` is wrapped because the variable is replaced when the slash item runs. Returning the
  // variable itself would hand out the first function, which does nothing.
  return { children, told, missing, created: (id: string) => created(id), change, timers };
}

test.each([
  ['open', 'link c'],
  ['locked', 'queue c for f'],
  ['closed', 'queue c for f'],
])('the link to a new child page is added or queued, when its parent is %s', (state, expected) => {
  const { children, told, created } = openParent(state !== 'locked');
  children.slashItems[0]!.run({} as SlashContext);
  // The page closes after the press but before the site has created the child. The link is then
  // queued without trying the held place, so `told` has one entry although `takesEdits` is true.
  if (state === 'closed') children.close();
  created('c');
  expect(told).toEqual([expected]);
});

test('removing a link deletes only a child of this page that belongs to the person', () => {
  const { children, change } = openParent();
  // `gone` is in no row and was not deleted here either, so it is refused like the two rows that
  // are not the person's own children.
  expect(['theirs', 'unrelated', 'gone', 'mine'].filter((id) => children.onRemoved(id))).toEqual(['mine']);
  expect(change.calls.map(({ args }) => args)).toEqual([['delete', 'mine']]);
});

test('a deletion that is undone and redone at once deletes the child, although the sync has not brought it back yet', async () => {
  const { children, missing, change } = openParent();
  children.onRemoved('mine');
  await change.at(0).answer();
  // From here on the tree has no row for `mine`, even after the restore is answered. The last
  // `onRemoved` can therefore only succeed because the child is remembered as deleted here.
  missing.add('mine');
  children.onRestored('mine');
  await change.at(1).answer();
  expect(children.onRemoved('mine')).toBe(true);
  expect(change.calls.map(({ args: [what] }) => what)).toEqual(['delete', 'restore', 'delete']);
});

test('deleting and restoring a child is repeated until the site responds, and only then reported', async () => {
  const { children, told, change, timers } = openParent();
  children.onRemoved('mine');
  // A failure without a status from the site counts as temporary: nothing is told, and the same
  // deletion is sent again once the timers have moved on.
  await change.at(0).fail();
  expect(told).toEqual([]);
  await timers.pass(1000);
  await change.at(1).answer();
  // `splice(0)` also empties `told`, so that the checks below see only what the restore reports.
  expect(told.splice(0)).toEqual(['已將子頁面移到已刪除']);

  children.onRestored('mine');
  await change.at(2).fail();
  await timers.pass(1000);
  expect(told).toEqual([]);
  await change.at(3).answer();
  expect(told).toEqual(['已還原子頁面']);
  expect(change.calls.map(({ args: [what] }) => what)).toEqual(['delete', 'delete', 'restore', 'restore']);
});

test('a refusal is reported, also after the page was closed', async () => {
  const errors = watchConsoleErrors();
  const { children, told, change } = openParent();
  children.onRestored('mine');
  // A 403 is an answer from the site, so the change is not repeated and the failure is told at
  // once.
  await change.at(0).fail(new HttpError(403, ''));
  children.close();
  // Closing the page does not stop the deletion. It only changes where the failure is told, hence
  // the `toast` prefix in the second message.
  children.onRemoved('mine');
  await change.at(1).fail(new HttpError(403, ''));
  expect(told).toEqual(['子頁面無法還原。', 'toast 子頁面沒有移到已刪除，仍在頁面列表裡。']);
  await errors.expectError('The site refused a change');
});

function openLinks() {
  const acrossApps = createPendingChildBlocks({ read: () => null, write() {} });
  return { acrossApps, links: createPageLinkQueueStore(acrossApps).getState() };
}

test('a page gets the links that it must add from two queues, and each stays there until the body contains it', () => {
  const { acrossApps, links } = openLinks();
  // `c` is queued here and again by `parentChanged` below. The own queue holds c and d, the one of
  // the window c and e, and joining them without duplicates gives c, d, e.
  acrossApps.queueChildBlock('f', 'c');
  acrossApps.queueChildBlock('f', 'e');
  links.parentChanged('c', 'old', 'f');
  links.parentChanged('d', 'old', 'f');
  // The old and the new parent are the same, so this must queue neither an add nor a removal for
  // `f`.
  links.parentChanged('stays', 'f', 'f');
  expect(links.addsFor('f')).toEqual(['c', 'd', 'e']);
  links.appended('f', ['c', 'e']);
  links.removed('old', ['d']);
  expect([links.addsFor('f'), links.removalsFor('old'), links.removalsFor('f')]).toEqual([['d'], ['c'], []]);
});

/**
 * Starts with page `a` open. `waitForRow` and `remove` share one hand call, so `wait.at(0)` is the
 * step that the tested event waits for, whichever event that is.
 */
function openFollowUps(parentId: string | null) {
  const { links } = openLinks();
  const wait = handCalls<[string], void>();
  const shown = { id: 'a' as string | null };
  const select = (id: string | null) => void (shown.id = id);
  const followUps = createEditorFollowUps({
    waitForRow: wait,
    writes: { remove: wait },
    openPage: {
      selectedId: () => shown.id,
      // Only `a` has the given parent. Once another page is shown the parent reads as null, so a
      // delete must note the parent before it waits.
      selectedPage: () => ({ parent_id: shown.id === 'a' ? parentId : null }),
      select,
    },
    links,
    nextMode: () => 'view',
    focusTitleOf: () => {},
    inTree: (id) => id !== 'unseen',
  });
  return { followUps, links, wait, shown };
}

test.each([
  ['onDuplicated', 'new', ['new']],
  ['onDeleted', 'f', []],
] as const)(
  '%s opens the next page, unless the person has opened something else',
  async (event, next, adds) => {
    for (const movesOn of [false, true]) {
      const { followUps, links, wait, shown } = openFollowUps('f');
      if (event === 'onDeleted') void followUps.onDeleted();
      else void followUps.onDuplicated('new', 'f', atPress());
      // Both lines are needed: a delete compares the selected id with the deleted page, while a
      // copy asks the press whether the person has done something else since.
      if (movesOn) {
        shown.id = 'elsewhere';
        recordOtherAction();
      }
      await wait.at(0).answer();
      expect(shown.id).toBe(movesOn ? 'elsewhere' : next);
      // The links are queued in both rounds. Moving on only prevents the next page from opening;
      // the parent must still gain the copy or lose the deleted page.
      expect([links.addsFor('f'), links.removalsFor('f')]).toEqual([
        adds,
        event === 'onDeleted' ? ['a'] : [],
      ]);
    }
  },
);

test('archiving or deleting a page whose parent is not visible opens no page', async () => {
  const { followUps, links, wait, shown } = openFollowUps('unseen');
  void followUps.onDeleted();
  await wait.at(0).answer();
  // A parent outside the tree is treated like no parent: null is selected, and no removal is
  // queued for a page that the person cannot open.
  expect([shown.id, links.removalsFor('unseen')]).toEqual([null, []]);

  const archive = openFollowUps('unseen');
  archive.followUps.onArchived();
  expect(archive.shown.id).toBe(null);
});

test('a refused delete rejects, and its page stays open', async () => {
  const { followUps, wait, shown } = openFollowUps('f');
  // The expectation is attached before the request fails, so the rejection already has a handler
  // when it happens.
  const outcome = expect(followUps.onDeleted()).rejects.toThrow();
  await wait.at(0).fail();
  await outcome;
  expect(shown.id).toBe('a');
});
