/*
 * Tests the workspace store against a simulated device that logs its main steps and can delay them
 * or make them fail. Each test starts with a new device and store. A promise from `held`, placed
 * in `device.hold`, stops a step at a known point, so that a clear or an open can run while
 * another call is still under way. The results are read from the log, the subscription handles,
 * the stored permissions and the store's own getters.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createLocalWorkspaceStore } from './create-local-workspace-store';
import type { LocalWorkspaceStore, WorkspaceDatabase } from './local-workspace-store';
import type { SyncTokenConnector } from './sync-token-connector';

const REACH = { share_roots: [], trees: [], projects: [], people: [] };

/** A simulated database with pages and the permissions for them. A test can delay each step or make it fail. */
function fakeDevice() {
  const device = {
    reach: null as { user_id: string; answer: string } | null,
    pages: 0,
    hasFile: true,
    log: [] as string[],
    handles: new Set<string>(),
    connector: null as SyncTokenConnector | null,
    /** A promise for which a step waits, by the step's name. */
    hold: {} as Record<string, Promise<unknown> | undefined>,
  };
  // Logs before it waits, so a test can poll the log to learn that a step was reached and is now
  // held.
  const step = async (name: string) => {
    device.log.push(name);
    await device.hold[name];
  };

  const build = () =>
    ({
      init: () => step('init'),
      close: () => step('close'),
      async connect(connector: SyncTokenConnector) {
        device.connector = connector;
        await step('connect');
      },
      async disconnectAndClear() {
        await step('clear');
        device.reach = null;
        device.pages = 0;
      },
      async execute() {},
      // The query for the half-wiped mark also ends at the last line. It gets null or a row
      // without `user_version`, so this device never counts as half wiped.
      async getOptional(sql: string) {
        if (sql.includes('page_reach')) return device.reach;
        return device.pages > 0 ? { id: 'page' } : null;
      },
      async writeTransaction(write: (transaction: unknown) => Promise<void>) {
        await step('write');
        await write({
          // Takes the person from the second bound value and the answer from the third. Any
          // statement that is not a DELETE counts as storing them.
          async execute(sql: string, values: string[]) {
            if (sql.startsWith('DELETE')) device.reach = null;
            else device.reach = { user_id: values[1]!, answer: values[2]! };
          },
        });
      },
      syncStream: (name: string) => ({
        async subscribe() {
          await step(`subscribe ${name}`);
          device.handles.add(name);
          return { unsubscribe: () => device.handles.delete(name) };
        },
      }),
    }) as unknown as WorkspaceDatabase;
  return { device, build };
}

let device: ReturnType<typeof fakeDevice>['device'];
let store: LocalWorkspaceStore;
beforeEach(() => newDevice());
afterEach(() => vi.restoreAllMocks());

function newDevice() {
  const fake = fakeDevice();
  device = fake.device;
  store = createLocalWorkspaceStore({
    build: fake.build,
    tokens: () => ({
      token: () => 'access',
      ensure: async () => 'access',
      isLeaving: () => false,
      signOutHasBegun: () => false,
    }),
    tokenEndpoint: () => 'https://site.example/api/sync/token',
    request: async () =>
      Response.json({ token: 't', powersync_url: 'https://sync', expires_at: 4e9, reach: REACH }),
    deleteDatabaseFile: async (name) => void device.log.push(`delete ${name}`),
    hasDatabaseFile: async () => device.hasFile,
  });
}

function held() {
  let release!: (value?: unknown) => void;
  let fail!: (error: Error) => void;
  // The constructor runs its callback at once, so `release` and `fail` are set before `held`
  // returns.
  const promise = new Promise((resolve, reject) => {
    release = resolve;
    fail = reject;
  });
  return { promise, release, fail };
}
const steps = (name: string) => device.log.filter((each) => each === name).length;
const reachOf = (user_id: string) => ({ user_id, answer: JSON.stringify(REACH) });

test('the rows of another or an unknown person are deleted before the store is open', async () => {
  // Each case is opened for lin. One page without stored permissions has an unknown owner and is
  // cleared, while an empty store is not. The permissions of chen cause a clear even without
  // pages.
  const cases: [reach: string | null, pages: number, clears: number][] = [
    ['lin', 3, 0],
    [null, 0, 0],
    [null, 1, 1],
    ['chen', 0, 1],
  ];
  for (const [person, pages, clears] of cases) {
    // A store that is already open for lin would return its finished open without looking at the
    // rows again.
    newDevice();
    device.reach = person ? reachOf(person) : null;
    device.pages = pages;
    await Promise.all([store.openFor('lin'), store.openFor('lin')]);
    expect([person, pages, steps('clear')]).toEqual([person, pages, clears]);
    expect(store.openedFor()).toBe('lin');
  }
});

test('the files of earlier versions are deleted once, before the database is first created; a failed creation is tried again', async () => {
  const broken = held();
  device.hold.init = broken.promise;
  const first = store.openLocal();
  const second = store.openLocal();
  // Both callers wait for the same creation, so one failure rejects both. The store then forgets
  // it, and the next open starts a new one.
  broken.fail(new Error('no storage'));
  await expect(first).rejects.toThrow('no storage');
  await expect(second).rejects.toThrow('no storage');

  delete device.hold.init;
  await store.openLocal();
  expect(device.log).toEqual(['delete velmora-message.db', 'delete velmora-documents.db', 'init', 'init']);
});

test('a clear cancels an open and every step of a connect', async () => {
  store.subscribeOnConnect(['page_tree_owned', 'my_ai_conversations']);
  // `init` must come first, because a clear keeps the database and later rounds do not create it
  // again. That round ends because its open is no longer the current one, the other two because
  // `clearCount` has changed.
  for (const name of ['init', 'subscribe my_ai_conversations', 'connect']) {
    const step = held();
    device.hold[name] = step.promise;
    const connecting = store.connect('lin');
    await expect.poll(() => steps(name)).toBe(1);
    const clearing = store.clear();
    step.release();
    await Promise.all([clearing, connecting]);

    expect({
      name,
      openedFor: store.openedFor(),
      connectedAt: store.connectedAt(),
      handles: device.handles.size,
    }).toEqual({ name, openedFor: null, connectedAt: null, handles: 0 });
    // The first two rounds end before the device gets a connector, so the fallback error is used.
    // In the third, the connector's reader refuses the answer because the store was emptied since.
    await expect(
      device.connector?.fetchCredentials() ?? Promise.reject(new Error('emptied')),
    ).rejects.toThrow('emptied');
    expect(device.reach).toBeNull();
    delete device.hold[name];
    // `steps` counts entries in the log, so the next round must start with an empty one.
    device.log.length = 0;
  }

  // A clear does not forget the names given to `subscribeOnConnect`, so a later connect subscribes
  // both again.
  await store.connect('lin');
  expect([...device.handles].sort()).toEqual(['my_ai_conversations', 'page_tree_owned']);
  await device.connector!.fetchCredentials();
  expect(device.reach).toEqual(reachOf('lin'));
});

test('page permissions that are waiting to be written are not written after a clear', async () => {
  await store.connect('lin');
  const turn = held();
  device.hold.write = turn.promise;
  const fetching = device.connector!.fetchCredentials();
  await expect.poll(() => steps('write')).toBe(1);
  // The fetch has already passed its first check and waits for the transaction, so only the check
  // handed to `storePageReach` can still stop the write.
  await store.clear();
  turn.release();
  await expect(fetching).rejects.toThrow('emptied during the token fetch');
  expect(device.reach).toBeNull();
});

test('an open during a clear waits until that has ended', async () => {
  await store.connect('lin');
  const step = held();
  device.hold.clear = step.promise;
  const clearing = store.clear();
  const opening = store.connect('chen');
  // One timer turn lets the pending promises run, so a connect that did not wait for the clear
  // would be in the log by now.
  await new Promise((resolve) => setTimeout(resolve));
  expect([steps('connect'), store.openedFor()]).toEqual([1, null]);
  step.release();
  await Promise.all([clearing, opening]);
  // The open for chen looks only after lin's rows are gone, so it does not clear a second time.
  expect([steps('connect'), steps('clear'), store.openedFor()]).toEqual([2, 1, 'chen']);
});

test('one connect serves all callers, and includes streams that were added later or refused before', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  store.subscribeOnConnect(['page_tree_owned', 'page_tree_shared']);
  device.hold['subscribe page_tree_shared'] = Promise.reject(new Error('no'));
  await Promise.all([store.connect('lin'), store.connect('lin')]);
  // Without an argument, the person is the one the store is open for. As that person is connected,
  // this only tries the refused stream again.
  await store.connect();
  expect(steps('connect')).toBe(1);
  expect([...device.handles]).toEqual(['page_tree_owned']);
  expect(warn).toHaveBeenCalledWith(
    '[sync] the stream page_tree_shared was not subscribed:',
    expect.any(Error),
  );

  delete device.hold['subscribe page_tree_shared'];
  store.subscribeOnConnect(['page_favorites']);
  await store.connect('lin');
  // `subscribeOnConnect` returns no promise, and the connect skips names that are already being
  // subscribed, so handles may arrive after it.
  await expect
    .poll(() => [...device.handles].sort())
    .toEqual(['page_favorites', 'page_tree_owned', 'page_tree_shared']);
  expect(steps('connect')).toBe(1);
});

test('a connect without a person fails, a failed one leaves nothing behind, and one for another person clears the store', async () => {
  await expect(store.connect()).rejects.toThrow('open for no person, so it can not connect');
  // An empty id returns at once, and without a connection there is nothing to renew, so the device
  // is not touched.
  await store.connect('');
  await store.renewAccess();
  expect(device.log).toEqual([]);

  store.subscribeOnConnect(['page_tree_owned']);
  device.hold.connect = Promise.reject(new Error('line down'));
  await expect(store.connect('lin')).rejects.toThrow('line down');
  expect([store.connectedAt(), device.handles.size]).toEqual([null, 0]);
  delete device.hold.connect;
  await store.connect('lin');
  await store.renewAccess();
  // These are the failed connect, the successful one, and the renewal, which connects again with
  // the same connector.
  expect(steps('connect')).toBe(3);

  // The store is still connected for lin, which is enough to clear it, although no pages or
  // permissions are stored.
  await store.connect('chen');
  expect([steps('clear'), store.openedFor(), store.generation()]).toEqual([1, 'chen', 1]);
});

test('a store that was never opened still clears the file on the device, and a closed one can be opened again', async () => {
  device.hasFile = false;
  await store.empty();
  // The first two entries are the deletions of the former files, which are not repeated by the
  // second `empty`.
  expect(device.log.slice(2)).toEqual([]);
  device.hasFile = true;
  await store.empty();
  expect(device.log.slice(2)).toEqual(['init', 'clear', 'close']);
  expect(store.powerSync()).toBeNull();

  const before = await store.openLocal();
  // The second call waits for the first and then finds no open database, so it clears the file
  // through a temporary one.
  await Promise.all([store.clearAndClose(), store.clearAndClose()]);
  expect(store.powerSync()).toBeNull();
  expect(await store.openLocal()).not.toBe(before);
});
