/*
 * Presses the create button of one form twice against a simulated site, with a different failure
 * each time. The first press makes the folder but gets a 500, and the second must reuse that
 * folder and still succeed although its response is lost.
 */
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test, vi } from 'vitest';
import { call } from '../../../http/endpoint';
import { reportComputerEndpoint } from '../../../work-folder/computer-endpoints';
import { createEnvironmentEndpoint } from '../create-environment-endpoint';
import { createEnvironmentCreation } from './create-environment';

test('a second press makes no second folder, and no second Environment if the first response was lost', async () => {
  const { http, site } = await openSite();
  await call(http, reportComputerEndpoint, {
    body: { key: 'desk', name: '桌機', platform: 'linux', kinds: [], abilities: [], browser_kinds: [] },
  });
  const make = vi.fn(async (name: string) => ({ computerKey: 'desk', path: `/home/lin/${name}`, name }));
  // Both presses must share this one function, because the folder made last is remembered in its
  // closure.
  const create = createEnvironmentCreation({ http, folderPicking: { make } });
  const press = () => create('書店', { place: 'this-computer', folder: null, pickPlace: {}, gitHub: null });
  const { path } = createEnvironmentEndpoint;

  // Silences a single call, the error that the failed first press is expected to log.
  vi.spyOn(console, 'error').mockReturnValueOnce();
  site.disturb({ path, answer: { status: 500 }, times: 1 });
  expect(await press()).toEqual({ ok: false, field: null, refusal: null });
  vi.mocked(console.error).mockRestore();

  site.disturb({ path, loseResponse: true, times: 1 });
  // Read before the second press, so that the final count shows exactly one added row.
  const made = site.tables.work_folders.all();
  expect(await press()).toMatchObject({ ok: true, value: { name: '書店', path: '/home/lin/書店' } });
  expect(site.tables.work_folders.all()).toHaveLength(made.length + 1);
  // Name and place are the same in both presses, so the second finds the remembered folder.
  expect(make).toHaveBeenCalledOnce();
});
