/*
 * Runs the picker loader against a fake page whose script elements are bare event targets, so the
 * test itself decides when each script loads or fails. The same page goes through a failed script,
 * a script that brings no picker, and a success that later calls reuse.
 */
import { expect, test } from 'vitest';
import { createGoogleDrivePicking } from './google-drive-picking';

function openPage() {
  const scripts: EventTarget[] = [];
  const document = {
    createElement: () => Object.assign(new EventTarget(), { remove() {} }),
    head: { append: (script: EventTarget) => scripts.push(script) },
  };
  const page = { document, location: { origin: 'https://site.test' } };
  const settle = (kind: 'load' | 'error') => scripts.at(-1)!.dispatchEvent(new Event(kind));
  const picking = createGoogleDrivePicking(page as unknown as Window);
  return { page, picking, scripts, settle };
}

test('simultaneous callers share one load, and a failed load is tried again', async () => {
  const { page, picking, scripts, settle } = openPage();
  const refused = [picking.load(), picking.load()];
  settle('error');
  for (const load of refused) await expect(load).rejects.toThrow('Google Picker did not load.');
  expect(scripts).toHaveLength(1);

  // This script loads, but the page still has no `google` global, so the load rejects as well and
  // the next call has to add a third script.
  const empty = picking.load();
  settle('load');
  await expect(empty).rejects.toThrow('Google Picker did not load.');

  const picker = {};
  Object.assign(page, { gapi: { load: (_: string, done: () => void) => done() }, google: { picker } });
  const loaded = picking.load();
  settle('load');
  expect(await loaded).toBe(picker);
  expect(await picking.load()).toBe(picker);
  expect(scripts).toHaveLength(3);
});
