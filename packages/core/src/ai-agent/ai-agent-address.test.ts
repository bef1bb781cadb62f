/*
 * Checks how addresses of the AI agent are read and written: which are pages, which are redirected
 * and which are unknown. The last test covers the pane, which is kept only if it belongs to the
 * tab and a row is open.
 */
import { expect, test } from 'vitest';
import { aiAgentPath, pageOfList, paneOnTab, readAiAgentAddress, rowOnTab } from './ai-agent-address';

/**
 * It needs letters: an id of digits alone would equal its own upper case, and the upper-case
 * address below would then be valid.
 */
const ID = '0a1b2c3d-0000-4000-8000-00000000abcd';

test.each([
  ['/ai-agent/conversation', { tab: 'conversation', rowId: null }],
  [`/ai-agent/conversation/${ID}`, { tab: 'conversation', rowId: ID }],
  [`/ai-agent/scheduled-work/${ID}`, { tab: 'scheduled-work', rowId: ID, isNew: false }],
  ['/ai-agent/scheduled-work/new', { tab: 'scheduled-work', rowId: null, isNew: true }],
])('%s is a page, and is redirected if it ends with a slash', (path, page) => {
  expect(readAiAgentAddress(path)).toEqual({ kind: 'page', page: { ...page, pane: null } });
  expect(readAiAgentAddress(`${path}/`)).toEqual({ kind: 'redirect', to: path });
});

test.each([
  ['/ai-agent', '/ai-agent/conversation'],
  ['/ai-agent/', '/ai-agent/conversation'],
  [`/ai-agent/${ID}/`, `/ai-agent/conversation/${ID}`],
])('%s is redirected to %s in one step', (path, to) => {
  expect(readAiAgentAddress(path)).toEqual({ kind: 'redirect', to });
});

test.each([
  '',
  '/',
  '/ai-agent//',
  '/ai-agent/setting',
  '/ai-agent/conversation/new',
  `/ai-agent/conversation/${ID.toUpperCase()}`,
  `/ai-agent/conversation/${ID}/basic`,
  `/ai-agent/${ID}/${ID}`,
])('"%s" is not an address of the AI agent', (path) => {
  expect(readAiAgentAddress(path)).toEqual({ kind: 'none' });
});

test("an address has a pane only together with an open row of the pane's own list", () => {
  expect(aiAgentPath('setting', ID)).toBe(`/ai-agent/setting/${ID}/basic`);
  expect(aiAgentPath('setting', null, 'tool')).toBe('/ai-agent/setting');
  expect(aiAgentPath('conversation', ID, 'tool')).toBe(`/ai-agent/conversation/${ID}`);
  // `tool` is kept for an open row of `setting`. Without a row, or on `mcp`, which has no such
  // pane, it falls back to `basic`.
  expect([
    pageOfList('setting', ID, 'tool'),
    pageOfList('setting', null, 'tool'),
    pageOfList('mcp', ID, 'tool'),
  ]).toMatchObject([{ pane: 'tool' }, { pane: 'basic' }, { pane: 'basic' }]);
  const skill = pageOfList('skill', ID, 'permission');
  // Asked about `setting`, a page of `skill` gives neither its row nor its pane, only the default.
  expect([paneOnTab(skill, 'setting'), rowOnTab(skill, 'setting'), paneOnTab(skill, 'skill')]).toEqual([
    'basic',
    null,
    'permission',
  ]);
});
