/*
 * Builds the services with requests and a socket builder that always fail, so any early use would
 * show up in the mocks.
 */
import { systemTimers } from '@velmora/core/time/timers';
import { startUpData } from '@velmora/test-kit/start-up-data';
import { expect, test, vi } from 'vitest';
import { createShellServices } from './create-shell-services';

test('creating the services sends no request and opens nothing', async () => {
  const ask = vi.fn(async () => {
    throw new Error('not now');
  });
  const buildSocket = vi.fn(async () => {
    throw new Error('no socket');
  });
  const { workspace, socket, toasts } = createShellServices(startUpData({ features: ['browser'] }), {
    http: { send: ask, json: ask, timers: systemTimers },
    buildSocket,
    signOut: async () => 'signed-out',
    reload() {},
    railEnvironment: {
      // Stands in for the browser with an empty storage and a media query that always matches.
      storage: () => ({ getItem: () => null, setItem() {} }),
      matchMedia: () => ({ matches: true, addEventListener() {} }),
    },
  });
  expect(ask).not.toHaveBeenCalled();
  expect(buildSocket).not.toHaveBeenCalled();
  expect(workspace.features).toEqual(['browser']);

  expect(workspace.socket).toBe(socket);
  // The builder runs only when the socket is asked for, and its error reaches the caller.
  await expect(workspace.socket.ready()).rejects.toThrow('no socket');

  const removeToast = workspace.toast.show({ title: '一' });
  workspace.toast.show({ title: '二' });
  removeToast();
  // Removing the same toast twice must not take away the other one.
  removeToast();
  expect(toasts.getState().messages.map(({ title }) => title)).toEqual(['二']);
});
