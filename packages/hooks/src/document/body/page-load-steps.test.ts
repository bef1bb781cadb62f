import type { BodyDoc } from '@velmora/core/document/body-doc';
import {
  type ChildBlockSteps,
  NO_CHILD_BLOCK_STEPS,
} from '@velmora/core/document/child-blocks/child-block-steps';
import type { LoadedPageBody } from '@velmora/core/document/page-requests';
import { bodyOf } from '@velmora/test-kit/document/bodies';
import { pageRow } from '@velmora/test-kit/document/page-records';
import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { landPageBody } from './land-page-body';
import { reconcilePageBody } from './reconcile-page-body';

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
    showReadOnly: () => note('show'),
  };
  const cachedCopy = { markSaved() {}, queueSave: () => note('save') };
  return { steps, note, page: { pageId: 'page', children, body, cachedCopy } };
}

const EVERYTHING_OWED: LoadedPageBody = {
  updates: [],
  content: bodyOf('stored'),
  remap: { pages: { old: 'new' }, media: {} },
  bodyWrittenOutside: true,
};

test.each([
  ['an editor', {}, 'seed, replace, consume, add child, unlink gone, unblock moved, claim'],
  ['a reader', { mayEdit: () => false }, 'seed'],
  ['a locked page', { writesNothing: (): boolean => true }, 'seed'],
  ['a page opened offline', { writesNothing: (): boolean => true, openedOffline: () => true }, 'show'],
  [
    'a page with a log, and an empty copy',
    { loaded: { ...EVERYTHING_OWED, updates: ['log'], content: bodyOf(), remap: null } },
    'add child, unlink gone, unblock moved',
  ],
])('the load steps of %s', async (_, facts, expected) => {
  const { steps, note, page } = recordedPage({
    type: 'doc',
    content: [{ type: 'pageLink', attrs: { pageId: 'old' } }],
  });
  const claim = reconcilePageBody({
    ...page,
    loaded: EVERYTHING_OWED,
    document: { doc: new Y.Doc(), isEmpty: () => true, seed: () => note('seed') },
    mayEdit: () => true,
    writesNothing: () => false,
    openedOffline: () => false,
    afterSending: (work) => work(),
    consumeRemap: async () => note('consume'),
    claimPageSeed: async () => (note('claim'), { claimed: false }),
    land: () => note('land'),
    ...facts,
  });
  await claim?.settled;
  expect(steps.join(', ')).toBe(expected);
});

test("a landed body keeps its children's links and is sent and saved, unless the editor holds it already", () => {
  const { steps, note, page } = recordedPage(bodyOf('now'));
  const host = { ...page, flushUpdate: async () => note('send') };
  landPageBody(host, { content: bodyOf('now').content, type: 'doc' });
  expect(steps).toEqual([]);
  landPageBody(host, bodyOf('restored'));
  expect(steps).toEqual(['replace', 'add child', 'send', 'save']);
});
