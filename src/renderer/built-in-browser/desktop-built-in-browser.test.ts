import type { BrowserTabsState } from '@velmora/core/platform/browser-tabs-state';
import type { WatchedBrowserTabs } from '@velmora/core/platform/built-in-browser';
import { createListeners } from '@velmora/core/async/listeners';
import { expect, test } from 'vitest';
import type { AgentOpenedTab, VelmoraDesktop } from '../../shared/velmora-desktop';
import { desktopBuiltInBrowser } from './desktop-built-in-browser';

const stateOf = (conversationId: string, activeTabId: string) => ({ conversationId, tabs: [], activeTabId });

function watch() {
  const states = createListeners<[BrowserTabsState]>();
  const openings = createListeners<[AgentOpenedTab]>();
  let respond = (_state: BrowserTabsState) => {};
  const firstRead = new Promise<BrowserTabsState>((resolve) => (respond = resolve));
  const bridge = { onState: states.on, onAgentOpened: openings.on, state: () => firstRead };
  const heard: WatchedBrowserTabs[] = [];
  const browser = desktopBuiltInBrowser(bridge as unknown as VelmoraDesktop['builtInBrowser']);
  const stop = browser.watch('mine', (state) => heard.push(state));
  const read = async (state: BrowserTabsState) => {
    respond(state);
    await firstRead;
  };
  return { states, openings, heard, stop, read };
}

test('a page that the agent opened is reported once, with the next or the current state', async () => {
  const { states, openings, heard, read } = watch();
  openings.tell({ conversationId: 'mine', tabId: 'a' });
  await read(stateOf('mine', 'a'));
  states.tell(stateOf('other', 'x'));
  openings.tell({ conversationId: 'other', tabId: 'x' });
  states.tell(stateOf('mine', 'b'));
  openings.tell({ conversationId: 'mine', tabId: 'b' });
  expect(heard).toStrictEqual([
    { tabs: [], activeTabId: 'a', agentOpenedTabId: 'a' },
    { tabs: [], activeTabId: 'b' },
    { tabs: [], activeTabId: 'b', agentOpenedTabId: 'b' },
  ]);
});

test('the first read is ignored after a change, and after the stop', async () => {
  const changed = watch();
  changed.states.tell(stateOf('mine', 'new'));
  await changed.read(stateOf('mine', 'old'));
  expect(changed.heard).toEqual([{ tabs: [], activeTabId: 'new' }]);

  const stopped = watch();
  stopped.stop();
  await stopped.read(stateOf('mine', 'old'));
  expect([stopped.heard, stopped.states.hasListeners(), stopped.openings.hasListeners()]).toEqual([
    [],
    false,
    false,
  ]);
});
