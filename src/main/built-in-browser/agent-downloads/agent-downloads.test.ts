/*
 * Lets one download begin while three acts run and a fourth, in `mail`, has ended, then checks
 * which acts are marked and whether the download counts as saved.
 */
import { expect, test } from 'vitest';
import { createAgentDownloads } from './agent-downloads';

test.each([
  ['a page with two acts', 'shop', 1, [true, true, false, false], false],
  ['a page without an act', 'news', 0, [false, false, false, false], false],
  ['a page whose act has ended', 'mail', 0, [false, false, false, false], true],
  ['a frame of an unknown page', null, 1, [true, true, true, false], false],
])("only the agent's own downloads are cancelled: one in %s", (_, pageKey, cancels, marked, isSaved) => {
  const downloads = createAgentDownloads();
  const acts = ['shop', 'shop', 'bank', 'mail'].map((page) => {
    const act = downloads.begin();
    act.actIn(page);
    return act;
  });
  acts[3]!.end();
  let cancelled = 0;
  downloads.began(pageKey, () => cancelled++);
  expect([cancelled, acts.map((act) => act.end())]).toEqual([cancels, marked]);
  // The first question uses up the saved download, so the second gets false even for `mail`.
  expect([downloads.wasSavedIn(['mail', 'news']), downloads.wasSavedIn(['mail'])]).toEqual([isSaved, false]);
});
