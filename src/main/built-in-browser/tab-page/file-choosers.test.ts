import { expect, onTestFinished, test, vi } from 'vitest';
import { holdFileChoosers } from './file-choosers';
import type { PageDriver } from './page-driver';
import type { PageHoldups } from './page-holdups';

test('the end of an act does not wait for a page that shows a dialog', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const session = { onOwn: () => () => {}, inSession: () => new Promise<null>(() => {}) };
  const holdups = { current: () => 'The page shows a dialog.' } as PageHoldups;
  const release = holdFileChoosers(session, {} as PageDriver, holdups, { during: vi.fn() });
  expect(await release()).toBeNull();
});
