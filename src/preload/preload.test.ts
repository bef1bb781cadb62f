/*
 * Tests the three bridge scripts without Electron, by giving them a wire that records what they
 * ask and tell and lets a test send events by hand. The desktop tests compare the functions with
 * the list of channels and check what reaches a listener. The recorder and recording bar tests
 * send one event and look at the reply or at the listener's calls.
 */
import { describe, expect, it, vi } from 'vitest';
import { BRIDGE_CHANNELS, BRIDGE_EVENTS } from '../shared/bridge-channels';
import type { BridgeWire } from '../shared/bridge-wire';
import { createVelmoraDesktop } from './velmora-desktop';
import { createVelmoraRecorder } from './velmora-recorder';
import { createVelmoraRecordingBar } from './velmora-recording-bar';

/**
 * Builds a wire that works in memory. `send` plays the main process and calls a channel's
 * listeners synchronously, so a test can check them right after it.
 */
function handWire(platform = 'linux') {
  const listeners = new Map<string, Set<(value: unknown) => void>>();
  const asked: unknown[][] = [];
  const told: unknown[][] = [];
  const wire: BridgeWire = {
    platform,
    // `void` turns the new length from `push` into undefined, so each question is recorded and
    // answered with undefined.
    ask: (...asking) => Promise.resolve(void asked.push(asking)),
    tell: (...telling) => void told.push(telling),
    on(channel, listener) {
      const heard = listeners.get(channel) ?? new Set();
      // `add` returns the set itself, so this stores a new set or puts the same one back.
      listeners.set(channel, heard.add(listener));
      return () => heard.delete(listener);
    },
    expose: () => {},
  };
  const send = (channel: string, value?: unknown) =>
    listeners.get(channel)?.forEach((handle) => handle(value));
  return { wire, asked, told, send };
}

describe('velmoraDesktop', () => {
  // Calls each function of each group once and compares the channels used with the declared ones.
  it('has one function for each channel', async () => {
    const { wire, asked } = handWire();
    const heard: string[] = [];
    const desktop = createVelmoraDesktop({
      ...wire,
      // Records only the channel, since this test sends no events.
      on: (channel) => (heard.push(channel), () => {}),
    });
    for (const group of Object.values(desktop)) {
      for (const member of Object.values(group)) {
        // A subscribing function takes the argument as its listener, and the others take it as an
        // ordinary value. Members that are not functions, such as `client.platform`, are passed
        // over.
        if (typeof member === 'function') await (member as (value: unknown) => unknown)(() => {});
      }
    }
    const channels = [...asked.map(([channel]) => channel), ...heard];
    // The length reveals a channel that is used twice, which the comparison of sets below would
    // hide.
    expect(channels).toHaveLength(Object.keys(BRIDGE_CHANNELS).length);
    expect(new Set(channels)).toEqual(new Set(Object.values(BRIDGE_CHANNELS)));
    // The channels that are subscribed to must be exactly the declared events, so an event that is
    // asked for instead would fail here.
    expect(new Set(heard)).toEqual(new Set(BRIDGE_EVENTS.map((key) => BRIDGE_CHANNELS[key])));
  });

  it('sends its arguments as one value', async () => {
    const { wire, asked } = handWire();
    const desktop = createVelmoraDesktop(wire);
    await desktop.folderPicking.pick();
    await desktop.folderPicking.make('新專案');
    await desktop.files.saveFrom('https://site.test/a', 'a.pdf');
    // Arguments that were left out still give an object: `pick()` sends `{}`, and `make` sends an
    // empty `place`.
    expect(asked.map(([, value]) => value)).toEqual([
      {},
      { name: '新專案', place: {} },
      { address: 'https://site.test/a', name: 'a.pdf' },
    ]);
  });

  // The last case shows that a platform other than the first two is reported as linux.
  it.each([
    ['win32', 'windows'],
    ['darwin', 'macos'],
    ['freebsd', 'linux'],
  ])('reports %s to the site as %s', (platform, named) => {
    expect(createVelmoraDesktop(handWire(platform).wire).client.platform).toBe(named);
  });

  it('passes on only values of the expected shape, as new values', () => {
    const { wire, send } = handWire();
    const desktop = createVelmoraDesktop(wire);
    const heard = vi.fn();
    // Each case holds the subscribing function, its channel, the values to drop and the values to
    // pass on.
    const cases: [(listener: (value: unknown) => void) => unknown, string, unknown[], unknown[]][] = [
      [
        desktop.updates.onReady,
        BRIDGE_CHANNELS.updateReady,
        [{ version: '2', way: 'by-hand' }, { way: 'prepared' }, undefined],
        [{ version: '2', way: 'prepared' }, null],
      ],
      [
        desktop.titleBarMenus.onMenuShown,
        BRIDGE_CHANNELS.titleBarMenuShown,
        ['tools', undefined],
        ['file', null],
      ],
      [desktop.titleBarMenus.onPageAction, BRIDGE_CHANNELS.titleBarPageAction, ['newWindow'], ['signOut']],
      [
        desktop.programWindows.onLastUsedChange,
        BRIDGE_CHANNELS.lastUsedWindowChanged,
        ['yes'],
        [true, false],
      ],
      [desktop.findBar.onResult, BRIDGE_CHANNELS.findBarResult, [{ active: 1 }], [{ active: 1, matches: 3 }]],
      [
        desktop.windowView.onChange,
        BRIDGE_CHANNELS.windowViewChanged,
        [{ zoom: 0, fullScreen: false }],
        [{ zoom: 1.2, fullScreen: true }],
      ],
      [
        desktop.builtInBrowser.onState,
        BRIDGE_CHANNELS.builtInBrowserStateChanged,
        [{ conversationId: 'c', tabs: {}, activeTabId: null }],
        [{ conversationId: 'c', tabs: [], activeTabId: null }],
      ],
    ];
    for (const [on, channel, dropped, passed] of cases) {
      // All cases share one mock, so the calls of the case before must be cleared.
      heard.mockClear();
      on(heard);
      for (const value of dropped) send(channel, value);
      // This check has to come before the valid values are sent, because it expects no call at
      // all.
      expect(heard).not.toHaveBeenCalled();
      for (const value of passed) {
        // The extra field must not reach the listener. Null needs its own check because its
        // `typeof` is also 'object', and spreading it would send `{ extra: 'field' }` instead.
        send(channel, typeof value === 'object' && value !== null ? { ...value, extra: 'field' } : value);
      }
      // Each call must have exactly one argument, equal to the value without the extra field.
      expect(heard.mock.calls).toEqual(passed.map((value) => [value]));
    }
  });

  it('unsubscribes one listener and keeps the others', () => {
    const { wire, send } = handWire();
    const desktop = createVelmoraDesktop(wire);
    const [first, second] = [vi.fn(), vi.fn()];
    const off = desktop.programWindows.onLastUsedChange(first);
    desktop.programWindows.onLastUsedChange(second);
    off();
    send(BRIDGE_CHANNELS.lastUsedWindowChanged, true);
    // The first listener is off and gets nothing, while the second on the same channel still gets
    // the one event.
    expect([first.mock.calls.length, second.mock.calls.length]).toEqual([0, 1]);
  });
});

describe('velmoraRecorder', () => {
  // Valid settings, from which the last case below differs only in `chunkMs`.
  const settings = { sourceId: 's', mostWidth: 9, mostHeight: 9, frames: 5, bits: 1000, chunkMs: 100 };

  // A listener that rejects is reported as `ok: false`, like one that answers so itself. In the
  // last case the listener would succeed, so the false can only come from the refused settings.
  it.each([
    ['a start that works', settings, () => Promise.resolve({ ok: true }), true],
    ['a start that does not', settings, () => Promise.resolve({ ok: false }), false],
    ['a listener that fails', settings, () => Promise.reject(new Error('no encoder')), false],
    ['settings of another shape', { ...settings, chunkMs: 0 }, () => Promise.resolve({ ok: true }), false],
  ])('tells the main process whether it records: %s', async (_, value, listener, ok) => {
    const { wire, send, told } = handWire();
    createVelmoraRecorder(wire).onStart(listener);
    send('recorder:start', value);
    // Polls because the report follows the listener's promise and is not there yet when `send`
    // returns.
    await expect.poll(() => told).toEqual([['recorder:started', { ok }]]);
  });
});

describe('velmoraRecordingBar', () => {
  it('shows valid values and drops the others', () => {
    const { wire, send } = handWire();
    const shown = vi.fn();
    createVelmoraRecordingBar(wire).onShow(shown);
    const value = { label: '螢幕 1', startedAt: '2026-07-15T02:00:00Z', mostSeconds: 600 };
    // Dropped because `mostSeconds` is not a whole number.
    send('recording-bar:show', { ...value, mostSeconds: 1.5 });
    // Passed on, but without the field `more`, so the only call equals `value`.
    send('recording-bar:show', { ...value, more: 1 });
    expect(shown.mock.calls).toEqual([[value]]);
  });
});
