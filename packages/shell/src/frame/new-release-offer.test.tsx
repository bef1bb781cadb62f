import type { WorkspaceAppName } from '@velmora/core/workspace/workspace-apps';
import { expect, onTestFinished, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { NewReleaseOffer } from './new-release-offer';

async function setUp({ isReleased = false } = {}) {
  const release = { isReleased, tell: () => {}, check: vi.fn() };
  const device = { isOnline: true };
  const reload = vi.fn();
  const show = vi.fn((_toast: { title: string }) => () => {});
  const offer = {
    watch: {
      hasNewerBuild: () => release.isReleased,
      onNewerBuild(listener: () => void) {
        release.tell = listener;
        return () => {};
      },
      check: release.check,
    },
    toast: { show },
    connectivity: { isOnline: () => device.isOnline, subscribe: () => () => {} },
    reload,
  };
  const first = 'board' as WorkspaceAppName | null;
  const { rerender } = await renderHook(
    ({ app }: { app: WorkspaceAppName | null } = { app: first }) => NewReleaseOffer({ ...offer, app }),
    { initialProps: { app: first } },
  );
  return { release, device, reload, show, moveTo: (app: WorkspaceAppName | null) => rerender({ app }) };
}

test('a newer build is offered once, whether it already exists or comes out later', async () => {
  expect((await setUp({ isReleased: true })).show).toHaveBeenCalledTimes(1);

  const { release, show } = await setUp();
  expect(show).not.toHaveBeenCalled();
  release.isReleased = true;
  release.tell();
  release.tell();
  expect(show.mock.calls.map(([toast]) => toast.title)).toEqual(['新版已推出']);
});

test('the next app opens with the newer build, if the page can be reloaded', async () => {
  const { release, device, reload, moveTo } = await setUp();
  await moveTo('calendar');
  release.isReleased = true;
  await moveTo('calendar');
  await moveTo(null);
  device.isOnline = false;
  await moveTo('board');
  expect(reload).not.toHaveBeenCalled();
  device.isOnline = true;
  await moveTo('dataset');
  expect(reload).toHaveBeenCalledTimes(1);
});

test('the build is checked again when the person returns to the page, one check at a time', async () => {
  const { release } = await setUp();
  const hasFocus = vi.spyOn(document, 'hasFocus');
  const told = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => {
    hasFocus.mockRestore();
    told.mockRestore();
  });
  const goAndComeBack = () => {
    hasFocus.mockReturnValue(false);
    window.dispatchEvent(new Event('blur'));
    hasFocus.mockReturnValue(true);
    document.dispatchEvent(new Event('visibilitychange'));
    window.dispatchEvent(new Event('focus'));
  };

  let fail = () => {};
  release.check.mockReturnValueOnce(
    new Promise((_resolve, reject) => {
      fail = () => reject(new Error('no site'));
    }),
  );
  goAndComeBack();
  goAndComeBack();
  expect(release.check).toHaveBeenCalledTimes(1);
  fail();
  await expect.poll(() => told.mock.calls[0]?.[0]).toBe('A check on the returning tab failed.');
  goAndComeBack();
  expect(release.check).toHaveBeenCalledTimes(2);
});
