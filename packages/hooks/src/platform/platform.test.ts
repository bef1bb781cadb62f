/*
 * Checks the hooks that read client features, and when the workspace query client repeats a read.
 * The hooks run in a component that is rendered to a string, so no browser is needed. The query
 * test drives the library's global online and focus state, which it must put back at the end.
 */
import type { PlatformInterfaces } from '@velmora/core/platform/platform-interfaces';
import { focusManager, onlineManager, QueryObserver } from '@tanstack/react-query';
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test, vi } from 'vitest';
import * as hooks from './platform-context';
import { createWorkspaceQueryClient } from './workspace-query-client';

/**
 * Takes in every other export of the module, so a hook added there is tested too and must follow
 * the naming.
 */
const { PlatformContext, ...platformHooks } = hooks;

/** Returns the result of the hook on a client with these interfaces, or the message that it throws. */
function answerOf(hook: () => unknown, value?: PlatformInterfaces): unknown {
  let answer: unknown;
  const Screen = () => {
    try {
      answer = hook();
    } catch (error) {
      answer = (error as Error).message;
    }
    return null;
  };
  const screen = createElement(Screen);
  // Rendering is synchronous, so `answer` is set when this returns. Without a value, the context's
  // empty default applies.
  renderToStaticMarkup(value ? createElement(PlatformContext, { value }, screen) : screen);
  return answer;
}

test('if the client lacks a feature, its hook throws an error that names it, and a hook for an optional one returns null', () => {
  for (const [name, hook] of Object.entries(platformHooks)) {
    // For example, `useOptionalSoundPlaying` must return null, and `useClipboard` must name itself
    // in the message.
    const wanted = name.startsWith('useOptional')
      ? null
      : expect.stringMatching(new RegExp(`^${name}\\(\\) needs a PlatformContext with `));
    expect(answerOf(hook), name).toEqual(wanted);
  }
  expect(answerOf(hooks.useOptionalSoundPlaying, { soundPlaying: null })).toBeNull();
  expect(answerOf(hooks.useClipboard)).toBe('useClipboard() needs a PlatformContext with clipboard.');
});

test('a client that can only save files of the site cannot save one that was created on the device', () => {
  const fileDownload = { saveAddress() {} };
  expect(answerOf(hooks.useSiteFileDownload, { fileDownload })).toBe(fileDownload);
  expect(answerOf(hooks.useOptionalSiteFileDownload, { fileDownload })).toBe(fileDownload);
  expect(answerOf(hooks.useFileDownload, { fileDownload })).toBe(
    'useFileDownload() needs a PlatformContext with the whole fileDownload.',
  );
});

test('a read is sent once, even offline, and again each time a component is mounted', async () => {
  const client = createWorkspaceQueryClient();
  // Without mounting, the client would not hear the focus and online changes below.
  client.mount();
  const queryFn = vi.fn(() => Promise.reject(new Error('Failed to fetch')));
  const open = () => new QueryObserver(client, { queryKey: ['rows'], queryFn }).subscribe(() => {});
  try {
    onlineManager.setOnline(false);
    const close = open();
    await expect.poll(() => client.getQueryState(['rows'])?.status).toBe('error');
    onlineManager.setOnline(true);
    focusManager.setFocused(false);
    focusManager.setFocused(true);
    // Gives a wrongly repeated read time to start before the calls are counted.
    await new Promise((resolve) => setTimeout(resolve));
    expect(queryFn).toHaveBeenCalledTimes(1);

    close();
    // With a `gcTime` of 0, the failed read is removed once nothing observes it.
    await expect.poll(() => client.getQueryState(['rows'])).toBeUndefined();
    open()();
    expect(queryFn).toHaveBeenCalledTimes(2);
  } finally {
    onlineManager.setOnline(true);
    focusManager.setFocused(undefined);
    client.unmount();
  }
});
