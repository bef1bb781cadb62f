/*
 * Drives the download store with requests that the test answers by hand, so a press can arrive
 * while an earlier one is still open.
 */
import { handHttp } from '@velmora/test-kit/hand-http';
import { expect, it } from 'vitest';
import { createRunFileDownloadStore } from './run-file-downloads';

it('a double click saves a file once, and a failure is explained', async () => {
  const { http, requests } = handHttp();
  const saved: string[] = [];
  const fileDownload = { saveAddress: ({ name }: { name: string }) => void saved.push(name) };
  const store = createRunFileDownloadStore({ http, fileDownload });
  const press = (id: string) => void store.getState().download({ id, fileName: `${id}.pdf` });
  for (const id of ['a', 'a', 'b']) press(id);
  // Three presses make two requests, because the second press on "a" comes before its first
  // request has ended.
  expect(requests.calls).toHaveLength(2);
  await requests.at(0).fail();
  await requests.at(1).answer({ data: { url: 'x' } });
  expect([saved, [...store.getState().errors.keys()]]).toEqual([['b.pdf'], ['a']]);
  press('a');
  expect(store.getState().errors.size).toBe(0);
  await requests.at(2).answer({ data: { url: 'x' } });
  expect(saved).toEqual(['b.pdf', 'a.pdf']);
});
