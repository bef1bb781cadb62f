/*
 * Runs the load steps from inside reconcileBody, with fakes that write down each change as words
 * in one shared list. Joined with commas, that list shows both what was done and in which order,
 * so moving a step fails a row just as dropping one does.
 */
import type { BodyDoc } from '@velmora/core/document/body-doc';
import {
  type ChildBlockSteps,
  NO_CHILD_BLOCK_STEPS,
} from '@velmora/core/document/child-blocks/child-block-steps';
import { bodyOf } from '@velmora/test-kit/document/bodies';
import { pageRow } from '@velmora/test-kit/document/page-records';
import { expect, test } from 'vitest';
import { reconcileBody } from '../../live-body/reconcile-body';
import { runPageLoadSteps } from './page-load-steps';

/**
 * The row of child names the tested page as parent and that of moved names another, while gone,
 * queued for removal below, has no row.
 */
const PAGES = [pageRow('child', { parent_id: 'page' }), pageRow('moved', { parent_id: 'other' })];

/** Records each step that writes something. */
function recordedPage(shown: BodyDoc) {
  const steps: string[] = [];
  // An id list is joined with commas by its own conversion to text.
  const note = (...words: unknown[]) => void steps.push(words.join(' ').trim());
  const children: ChildBlockSteps = {
    ...NO_CHILD_BLOCK_STEPS,
    pages: () => PAGES,
    pendingBlockIds: () => ['child', 'moved'],
    // Expected outcome: gone is unlinked, moved is only unblocked, and child, which still belongs
    // to this page, is left alone.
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
    'a page with updates and an empty copy',
    { logWasEmpty: false, content: bodyOf(), remap: null },
    'add child, unlink gone, unblock moved',
  ],
])('what is done after loading %s', async (_, facts, expected) => {
  // The link to old is what the remap turns into new. Without a changed link, replaceBody would
  // not be called.
  const { steps, note, children, body } = recordedPage({
    type: 'doc',
    content: [{ type: 'pageLink', attrs: { pageId: 'old' } }],
  });
  const read = {
    content: bodyOf('stored'),
    logWasEmpty: true,
    bodyWrittenOutside: true,
    remap: { pages: { old: 'new' }, media: {} },
    // These defaults describe an editor online, and the facts of a row are spread after them to
    // override them.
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
    apply: () => note('apply'),
    hostSteps: () =>
      runPageLoadSteps({
        pageId: 'page',
        remap: read.remap,
        mayWrite: read.mayEdit() && !read.isReadOnly(),
        body,
        children,
        // Runs the work at once, which puts consume directly after replace and before the child
        // block steps.
        afterSending: (work) => work(),
        consumeRemap: async () => note('consume'),
      }),
  });
  // Waits for the claim, if there is one, before the list is compared.
  await claim?.settled;
  expect(steps.join(', ')).toBe(expected);
});
