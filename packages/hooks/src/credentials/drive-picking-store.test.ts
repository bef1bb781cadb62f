/*
 * Tests the store that opens Google's file chooser, with a scripted chooser and scripted token
 * responses in place of the real ones. The chooser records its settings and keeps the callback it
 * was given, through which a test picks files or cancels.
 */
import type { DrivePickerState } from '@velmora/core/credentials/drive-picker';
import { HttpError, type HttpClient } from '@velmora/core/http/http-client';
import type { GooglePicker } from '@velmora/core/platform/google-picker';
import { expect, test } from 'vitest';
import { createDrivePickingStore } from './drive-picking-store';

const OPEN: DrivePickerState = {
  state: 'open',
  account: 'lin@example.com',
  file: 'f1',
  picker: { token_url: 'https://site.test/token/7', api_key: 'key', project_number: '42' },
};

/** Google's file chooser, which records how it was called. */
function createChooser() {
  const calls: unknown[][] = [];
  const listeners: ((data: unknown) => void)[] = [];
  // Whatever method is called on this proxy is noted and returns another proxy, so chains of any
  // length work. For example, `setAppId('42')` adds `['setAppId', '42']` to `calls`, and the next
  // setter can follow directly.
  const noting = (name: string) =>
    new Proxy(
      {},
      {
        get:
          (_, key) =>
          (...given: unknown[]) =>
            note(name, key, given),
      },
    );
  const note = (name: string, key: string | symbol, given: unknown[]) => {
    // The callback is kept apart from `calls`, and `build` and `addView` are not recorded, so
    // `calls` holds only settings and `setVisible`.
    if (key === 'setCallback') listeners.push(given[0] as (data: unknown) => void);
    else if (key !== 'build' && key !== 'addView') calls.push([key, ...given]);
    return noting(name);
  };
  const google = {
    // These are plain functions because an arrow function cannot be called with `new`. As they
    // return an object, `new` yields the proxy.
    DocsView: function DocsView() {
      return noting('view');
    },
    PickerBuilder: function PickerBuilder() {
      return noting('builder');
    },
    ViewId: { DOCS: 'docs' },
    Feature: { MULTISELECT_ENABLED: 'many' },
    Action: { PICKED: 'picked' },
    Response: { ACTION: 'action', DOCUMENTS: 'docs' },
    Document: { ID: 'id', NAME: 'name' },
  } as unknown as GooglePicker;
  const pick = (...docs: unknown[]) => listeners.at(-1)!({ action: 'picked', docs });
  // The cancel event carries a document too, so a store that ignored the action would wrongly list
  // 'x'.
  return { google, calls, pick, cancel: () => listeners.at(-1)!({ action: 'cancel', docs: [{ id: 'x' }] }) };
}

function open(answers: (() => unknown)[]) {
  const chooser = createChooser();
  const asked: string[] = [];
  const http: Pick<HttpClient, 'json'> = {
    async json(path) {
      asked.push(path);
      // Each request uses up one answer in order, and one request too many throws.
      return answers.shift()!();
    },
  };
  const picking = createDrivePickingStore({
    http: http as HttpClient,
    chooser: () => ({ origin: () => 'https://site.test', load: async () => chooser.google }),
    isMounted: () => true,
  });
  return { ...chooser, asked, picking, state: picking.store.getState };
}

const token = () => ({ access_token: 'one-time' });
const refuse = (status: number) => () => {
  throw new HttpError(status, 'refused');
};

test('everything that is chosen is listed once, even if the chooser is opened several times, and each time it gets a new token', async () => {
  const { picking, state, calls, asked, pick, cancel } = open([token, refuse(500), token]);
  await picking.openByItself(OPEN);
  // The second call asks for no token, so `asked` still has one entry. `open` below does ask each
  // time.
  await picking.openByItself(OPEN);
  expect(asked).toEqual(['/token/7']);
  expect(calls).toEqual([
    ['setIncludeFolders', true],
    ['setSelectFolderEnabled', true],
    ['setFileIds', 'f1'],
    ['enableFeature', 'many'],
    ['setOAuthToken', 'one-time'],
    ['setDeveloperKey', 'key'],
    ['setAppId', '42'],
    ['setOrigin', 'https://site.test'],
    ['setVisible', true],
  ]);
  // The document without an id is left out of `picked`.
  pick({ id: 'a', name: '報價單' }, { name: '沒有 id' });
  cancel();

  await picking.open(OPEN);
  // The 500 sets `failed` but keeps what was picked before.
  expect(state()).toMatchObject({ failed: true, busy: false, picked: [{ id: 'a', name: '報價單' }] });
  await picking.open(OPEN);
  pick({ id: 'a', name: '報價單' }, { id: 'b', name: '圖面' });
  expect(state()).toMatchObject({ failed: false, picked: [{ id: 'a' }, { id: 'b' }] });
});

test('the chooser is not opened if the account must be connected again or the settings are missing', async () => {
  const { picking, state, calls, asked } = open([refuse(409)]);
  // Without picker settings no request is made, so the 409 is still there for the next call.
  await picking.open({ ...OPEN, picker: null });
  expect(asked).toEqual([]);
  await picking.open(OPEN);
  expect(state()).toMatchObject({ reconnectNeeded: true, failed: false, busy: false });
  expect(calls).toEqual([]);
});
