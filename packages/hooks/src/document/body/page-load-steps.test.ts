import type { BodyDoc } from '@velmora/core/document/body-doc';
import {
  type ChildBlockSteps,
  NO_CHILD_BLOCK_STEPS,
} from '@velmora/core/document/child-blocks/child-block-steps';
import { NO_PAGE_LINKS } from '@velmora/editor/page-links/page-links';
import { bodyOf } from '@velmora/test-kit/document/bodies';
import { pageRow } from '@velmora/test-kit/document/page-records';
import { expect, onTestFinished, test } from 'vitest';
import { createOwedSends } from '../../live-body/owed-sends';
import { reconcileBody } from '../../live-body/reconcile-body';
import { createPageLiveBody } from './page-live-body';
import { runPageLoadSteps } from './page-load-steps';

const PAGES = [pageRow('child', { parent_id: 'page' }), pageRow('moved', { parent_id: 'other' })];

/** Records each step that writes. */
function recordedPage(shown: BodyDoc) {
  const steps: string[] = [];
  const note = (...words: unknown[]) => void steps.push(words.join(' ').trim());
  const children: ChildBlockSteps = {
    ...NO_CHILD_BLOCK_STEPS,
    pages: () => PAGES,
    pendingBlockIds: () => ['child', 'moved'],
    pendingRemovalIds: () => ['gone', 'moved', 'child'],
    addBlocksFor: (ids) => (note('add', ids), [...ids]),
    removeBlocksFor: (ids, blockOnly) => note(blockOnly ? 'unblock' : 'unlink', ids),
  };
  const body = {
    readBody: () => shown,
    replaceBody: () => note('replace'),
  };
  return { steps, note, children, body };
}

test.each([
  ['an editor', {}, 'seed, replace, consume, add child, unlink gone, unblock moved, claim'],
  ['a reader', { mayEdit: () => false }, 'seed'],
  ['a locked page', { isReadOnly: (): boolean => true }, 'seed'],
  ['a page opened offline', { isReadOnly: (): boolean => true, openedOffline: () => true }, 'show'],
  [
    'a page with a log, and an empty copy',
    { logWasEmpty: false, content: bodyOf(), remap: null },
    'add child, unlink gone, unblock moved',
  ],
])('the load steps of %s', async (_, facts, expected) => {
  const { steps, note, children, body } = recordedPage({
    type: 'doc',
    content: [{ type: 'pageLink', attrs: { pageId: 'old' } }],
  });
  const read = {
    content: bodyOf('stored'),
    logWasEmpty: true,
    bodyWrittenOutside: true,
    remap: { pages: { old: 'new' }, media: {} },
    mayEdit: () => true,
    isReadOnly: () => false,
    openedOffline: () => false,
    ...facts,
  };
  const claim = reconcileBody({
    ...read,
    typed: undefined,
    readBody: body.readBody,
    document: { isEmpty: () => true, seed: () => note('seed'), show: () => note('show') },
    cachedCopy: { markSaved() {}, queueSave() {} },
    claimSeed: async () => (note('claim'), { claimed: false }),
    land: () => note('land'),
    hostSteps: () =>
      runPageLoadSteps({
        pageId: 'page',
        remap: read.remap,
        mayWrite: read.mayEdit() && !read.isReadOnly(),
        body,
        children,
        afterSending: (work) => work(),
        consumeRemap: async () => note('consume'),
      }),
  });
  await claim?.settled;
  expect(steps.join(', ')).toBe(expected);
});

test("a landed body keeps its children's links and is saved, unless the editor holds it already", () => {
  const { steps, note, children, body } = recordedPage(bodyOf('now'));
  const page = createPageLiveBody({
    pageId: 'page',
    socket: null,
    person: { id: 'lin', name: '林' },
    pageLinks: NO_PAGE_LINKS,
    connectivity: { isOnline: () => true, subscribe: () => () => {} },
    owed: createOwedSends({ page: new EventTarget(), signOutHasBegun: () => false }),
    mayEdit: () => true,
    api: {
      sendUpdate: async () => {},
      claimPageSeed: async () => ({}),
      consumeRemap: async () => {},
    },
    saveCachedCopy: async () => note('save'),
    body: { load: () => new Promise(() => {}), follow: () => () => {} },
    load: { isLocked: () => false, body, children },
    openAgain() {},
  });
  onTestFinished(page.stop);
  page.landBody({ content: bodyOf('now').content, type: 'doc' });
  expect([steps, page.cachedCopyWaiting()]).toEqual([[], false]);
  page.landBody(bodyOf('restored'));
  expect([steps, page.cachedCopyWaiting()]).toEqual([['replace', 'add child'], true]);
});
