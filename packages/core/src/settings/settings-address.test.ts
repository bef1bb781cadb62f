/*
 * Checks how paths of the settings are read: which page they name, where incomplete ones are
 * redirected and which are refused. The last test covers the step from a path to a page of one of
 * the three lists.
 */
import { expect, test } from 'vitest';
import { listPageAt, readSettingsAddress } from './settings-address';

/**
 * Contains letters, so that `toUpperCase` below gives a different text, which must be refused.
 */
const ID = '0a1b2c3d-0000-7000-8000-00000000abcd';
const to = (path: string) => ({ kind: 'redirect', to: path });

// Each pair is a path and its exact result. A single slash at the end leads to the final address
// in one step, so '/settings/usage/' goes straight to the overview and not to '/settings/usage'.
test.each([
  ['/settings', to('/settings/preferences')],
  ['/settings/', to('/settings/preferences')],
  ['/settings/voice', { kind: 'tab', tab: 'voice' }],
  ['/settings/voice/', to('/settings/voice')],
  ['/settings/usage/', to('/settings/usage/overview')],
  ['/settings/usage/prices', { kind: 'usage', usageTab: 'prices' }],
  [`/settings/projects/${ID}`, to(`/settings/projects/${ID}/profile`)],
  [`/settings/projects/${ID}/conversation`, to(`/settings/projects/${ID}/profile`)],
  [`/settings/projects/${ID}/roles`, { kind: 'project', projectId: ID, projectTab: 'roles' }],
  [`/settings/agent/${ID}/`, to(`/settings/agent/${ID}/basic`)],
  [`/settings/agent/${ID}/knowledge`, { kind: 'row', tab: 'agent', rowId: ID, pane: 'knowledge' }],
  ['/settings/agent/tool', { kind: 'tab', tab: 'agent' }],
  [`/settings/credentials/google/${ID}/drive-picker`, { kind: 'drive-picker', credentialId: ID }],
])('%s', (path, address) => expect(readSettingsAddress(path)).toEqual(address));

// Covers double slashes, wrong letter case, surplus parts, ids of the wrong form and panes that
// the list does not have.
test.each([
  '/settings//',
  '/settings/voice//',
  '/settings/usage//',
  `/settings/agent/${ID}//`,
  '/settings/Voice',
  '/settings/usage/prices/more',
  '/settings/preferences/more',
  `/settings/projects/${ID.toUpperCase()}/roles`,
  '/settings/projects/new',
  `/settings/skill/${ID}/model`,
  `/settings/mcp/${ID}/basic/more`,
  `/settings/credentials/google/${ID}`,
  '/ai-agent/setting',
])('%s is not an address of the settings', (path) =>
  expect(readSettingsAddress(path)).toEqual({ kind: 'none' }),
);

test('the page of a list is found even if its address is redirected', () => {
  // The pane comes from the redirect, which adds the first pane of the agent form.
  expect(listPageAt(`/settings/agent/${ID}`)).toEqual({ tab: 'setting', rowId: ID, pane: 'basic' });
  expect(listPageAt('/settings/mcp')).toEqual({ tab: 'mcp', rowId: null, pane: 'basic' });
  expect(listPageAt('/settings/usage')).toBeNull();
});
