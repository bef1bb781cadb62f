/*
 * Checks how a path is read as a workflow address, and which moves count as leaving the open
 * workflow.
 */
import { expect, it } from 'vitest';
import { leaveLosesWork, readWorkflowAddress } from './workflow-address';

// `%E0%A4%A` ends in a cut-off escape, which `decodeURIComponent` refuses, so the id stays as it
// was written.
it.each([
  ['/workflow', { kind: 'workflow', id: null }],
  ['/workflow/abc%20d', { kind: 'workflow', id: 'abc d' }],
  ['/workflow/%E0%A4%A', { kind: 'workflow', id: '%E0%A4%A' }],
  ['/workflow/abc%20d/', { kind: 'redirect', to: '/workflow/abc%20d' }],
  ['/workflow/', { kind: 'redirect', to: '/workflow' }],
  ['/workflow//', { kind: 'redirect', to: '/workflow' }],
  ['/workflow/abc/runs', { kind: 'redirect', to: '/workflow' }],
  ['/workflows', { kind: 'none' }],
  ['/', { kind: 'none' }],
])('reads %s', (pathname, expected) => {
  expect(readWorkflowAddress(pathname)).toEqual(expected);
});

// For `/workflow/abc/#run`, the hash and then the trailing slash are dropped, which leaves the id
// `abc`.
it.each([
  ['abc', '/workflow/abc?tab=1', false],
  ['abc', '/workflow/abc/#run', false],
  ['abc', '/workflow', true],
  ['abc', '/workflow/abd', true],
  ['abc', '/document', true],
  [null, '/workflow', true],
  [null, '/workflow/abc', true],
])('whether changing from %s to %s loses unsaved work: %s', (openId, to, losesWork) => {
  expect(leaveLosesWork(openId, to)).toBe(losesWork);
});
