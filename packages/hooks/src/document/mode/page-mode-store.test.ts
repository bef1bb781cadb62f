/*
 * Checks which mode a page opens in and which mode changes are reported as the person's
 * preference.
 */
import { expect, test } from 'vitest';
import { createPageModeStore } from './page-mode-store';

function open(page: { locked: boolean; canEdit: boolean }) {
  const told: string[] = [];
  const store = createPageModeStore({
    preferredMode: 'edit',
    locked: () => page.locked,
    canEdit: () => page.canEdit,
    // Notices and reported modes share one list, so an empty `told` proves that neither happened.
    flash: (words) => told.push(words),
    onModeChanged: (mode) => told.push(mode),
  }).getState;
  return { store, told };
}

test.each([
  { locked: true, canEdit: true },
  { locked: false, canEdit: false },
])('stays in 檢視 and never changes the preferred mode: %o', (page) => {
  const { store, told } = open(page);
  store().toggle();
  expect(store().mode).toBe('view');
  // `enterEdit` does not flash, and the lock or the missing right keeps its change from being
  // reported as a preference.
  store().enterEdit();
  expect(told).toEqual([]);
});

test('only a change by the person is remembered, and not one by a lock', () => {
  const { store, told } = open({ locked: false, canEdit: true });
  store().lockChanged(true);
  store().lockChanged(false);
  expect([store().mode, told]).toEqual(['view', []]);
  store().toggle();
  expect(told).toEqual(['edit', '已切換到編輯模式']);
});
